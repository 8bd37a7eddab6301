import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from './auth'

/**
 * The owner of drafts and queued writes, which stay on the phone after the session: a user on a portal. The
 * portal is the host that was chosen, as its address may change. Empty without a user.
 */
export function accountKey(): string {
  const { userId } = useAuthStore()
  return userId === '' ? '' : `${userId}@${usePlatformStore().name}`
}
