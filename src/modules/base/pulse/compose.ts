import { sendQuery } from '@/core/offline/send-query'
import { trackPage } from '@/core/router/current'
import { scrollToTop } from '@/core/router/scroll'
import { useUsersStore } from '@/core/session/users'
import { t } from '@/core/texts'
import { composeMessage, type ComposerProps } from '@/patterns/composer/compose'
import { showConfirm } from '@/ui/windows/show-confirm'
import { pulsePosts, type PulsePost } from './post'
import { sentPost, usePulseStore } from './store'

/** Opens the window for a post. */
const write = (options: ComposerProps) =>
  composeMessage(options, () => import('./components/PulseComposer.vue'))

/** "Anna, what's new?" */
export const whatsNew = () =>
  [useUsersStore().me.firstName, t('pulse.components.qv-pulse-whats-new-button.post_field_postfix')]
    .filter(Boolean)
    .join(', ')

/** An unsent post is restored the next time. */
export const writePulse = () =>
  write({
    title: t('pulse.views.PulseFeed.create_post_modal_header'),
    draft: 'pulse/new',
    placeholder: whatsNew(),
    async send(written, kept) {
      const isOnPage = trackPage()
      await sendQuery('set', usePulseStore().sendNewPulse, sentPost(written), kept)
      if (isOnPage()) scrollToTop(500)
    },
  })

export function editPulse(post: PulsePost) {
  const text = 'pulse.components.qv-pulse-more-actions'
  const { id } = post
  const refetch = () => sendQuery('get', usePulseStore().getPulseById, id)
  // The post in the feed may be hours old.
  refetch().catch(() => {})
  return write({
    title: t(`${text}.alert_edit_post_title`),
    draft: `pulse/${id}`,
    message() {
      const { text, images, files, videos } = pulsePosts.get(id) ?? post
      return { text, images, files, videos }
    },
    refetch,
    askBeforeLoss: () =>
      showConfirm({
        title: t(`${text}.alert_edit_post_title`),
        content: t(`${text}.alert_edit_post_leave_message`),
        ok: { title: t(`${text}.alert_edit_post_leave_button`), theme: 'danger-dim' },
        cancel: { title: t(`${text}.alert_complain_cancel_button`) },
      }),
    send: (written, kept) =>
      sendQuery('set', usePulseStore().sendEditPulse, { id, ...sentPost(written) }, kept),
  })
}
