import { usePageParams } from '@/core/router/page-params'
import { useAuthStore } from '@/core/session/auth'

/** The ids in the page's address; without a person it is the user. */
export function usePageIds() {
  const { assessmentId, userId } = usePageParams('assessmentId', 'userId', 'competencyId')
  return { assessmentId, userId: userId || useAuthStore().userId }
}
