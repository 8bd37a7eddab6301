import { usePageParams } from '@/core/router/page-params'
import { useAuthStore } from '@/core/session/auth'

/** Whom the address means; without a name in it the person themselves. */
export function usePageIds() {
  const { assessmentId, userId } = usePageParams('assessmentId', 'userId', 'competencyId')
  return { assessmentId, userId: userId || useAuthStore().userId }
}
