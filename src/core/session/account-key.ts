import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from './auth'

/**
 * Whose the things are that outlive a session on the phone, drafts and waiting writes: a person on one
 * portal. That is the host which was chosen: the address where it says to live may change while they wait.
 * An empty text while nobody is known.
 */
export function accountKey(): string {
  const { userId } = useAuthStore()
  return userId === '' ? '' : `${userId}@${usePlatformStore().name}`
}
