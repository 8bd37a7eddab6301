import type { UserBadge } from '@/core/session/user-record'

declare module '@/core/router/extras' {
  interface NavigationExtras {
    /** The badges of the person whose page led to theirs. */
    badges?: readonly UserBadge[]
    /** What the support page is opened for. */
    supportTitle?: string
  }
}
