import { useAuthStore } from '@/core/session/auth'
import type { Id } from '@/core/store/entities'

declare global {
  interface Window {
    /** A page of the portal that embeds the app may name the person. */
    CURRENT_USER?: { id: Id }
  }
}

export function platformUserId(): Id {
  return window.CURRENT_USER?.id ?? useAuthStore().userId
}
