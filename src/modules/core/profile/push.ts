import type { InApiHandler } from '@/core/modules/module'
import { openWithExtras } from '@/core/router/extras'
import { useUsersStore } from '@/core/session/users'

export const profilePushes: InApiHandler[] = [
  {
    event: 'user/password.update.warning',
    example: { showPasswordModal: true },
    action({ showPasswordModal }) {
      if (showPasswordModal !== undefined) {
        useUsersStore().setNeedChangePassword(Boolean(showPasswordModal))
      }
      openWithExtras({ name: 'change-password' }, { allowed: true })
    },
  },
]
