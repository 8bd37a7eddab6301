import { sendQuery } from '@/core/offline/send-query'
import { scrollToTop } from '@/core/router/scroll'
import { useUsersStore } from '@/core/session/users'
import { t } from '@/core/texts'
import { emptyMessage, type ComposedMessage, type ComposerProps } from '@/patterns/composer/compose'
import { ask } from '@/ui/windows/ask'
import { openWindow } from '@/ui/windows/open-window'
import type { PulsePost } from './post'
import { sentPost, usePulseStore } from './store'

interface WriteOptions extends Pick<ComposerProps, 'title' | 'askBeforeLoss'> {
  message: ComposedMessage
  placeholder?: string
  send: (message: ComposedMessage) => Promise<unknown>
}

/** Opens the window around a post's text. True when the post went out, or waits for the network. */
const write = async (options: WriteOptions) =>
  (await openWindow(() => import('./components/PulseComposer.vue'), { ...options })) === 'send'

const copyOf = ({ text, images, files, videos }: ComposedMessage): ComposedMessage =>
  JSON.parse(JSON.stringify({ text, images, files, videos }))

/** "Anna, what's new?" */
export const whatsNew = () =>
  [useUsersStore().me.firstName, t('pulse.components.qv-pulse-whats-new-button.post_field_postfix')]
    .filter(Boolean)
    .join(', ')

export async function writePulse() {
  const store = usePulseStore()
  const message = copyOf(store.newPulse)
  const isSent = await write({
    title: t('pulse.views.PulseFeed.create_post_modal_header'),
    message,
    placeholder: whatsNew(),
    async send(written) {
      await sendQuery('set', store.sendNewPulse, sentPost(written))
      scrollToTop(500)
    },
  })
  // What wasn't sent is there the next time.
  store.newPulse = isSent ? emptyMessage() : copyOf(message)
}

export async function editPulse(post: PulsePost) {
  const text = 'pulse.components.qv-pulse-more-actions'
  await write({
    title: t(`${text}.alert_edit_post_title`),
    message: copyOf(post),
    askBeforeLoss: () =>
      ask({
        title: t(`${text}.alert_edit_post_title`),
        content: t(`${text}.alert_edit_post_leave_message`),
        ok: { title: t(`${text}.alert_edit_post_leave_button`), theme: 'danger-dim' },
        cancel: { title: t(`${text}.alert_complain_cancel_button`) },
      }),
    send: (written) =>
      sendQuery('set', usePulseStore().sendEditPulse, { id: post.id, ...sentPost(written) }),
  })
}
