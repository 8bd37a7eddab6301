import type { InApiHandler } from '@/core/modules/module'
import { coerceTo } from '@/core/portal/answer'
import { opensPage } from '@/core/push/actions'
import { openWithState } from '@/core/router/navigation-state'
import { useUsersStore } from '@/core/session/users'

export const profilePushes: InApiHandler[] = [
  {
    event: 'user/password.update.warning',
    example: { showPasswordModal: true },
    action({ showPasswordModal }) {
      if (showPasswordModal !== undefined) {
        useUsersStore().setNeedChangePassword(Boolean(coerceTo(false, showPasswordModal)))
      }
      openWithState({ name: 'change-password' }, { allowed: true })
    },
  },
  { event: 'user/update', action: () => {} },
  {
    event: 'subscription.community_content.publish',
    example: { communityId: 2, communityContentId: 8 },
    action: opensPage('/community/:communityId/record/:communityContentId'),
  },
  {
    event: 'subscription.news.publish',
    example: { newsId: 15 },
    action: opensPage('/news/:newsId'),
  },
  {
    event: 'subscription.pulse.publish',
    example: { pulseId: 520 },
    action: opensPage('/pulse/:pulseId'),
  },
  { event: 'subscription.blog.publish', action: opensPage('/blogs/:id') },
  {
    event: 'new_subscriber',
    example: { subscriberId: 2 },
    action: opensPage('/profile/user/:subscriberId'),
  },
]
