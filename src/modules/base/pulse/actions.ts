import { copyText } from '@/core/phone/clipboard'
import { sendQuery } from '@/core/offline/send-query'
import { trackPage } from '@/core/router/current'
import { scrollToTop } from '@/core/router/scroll'
import { useAuthStore } from '@/core/session/auth'
import { sameId } from '@/core/store/entities'
import { t } from '@/core/texts'
import { deleteWithUndo } from '@/patterns/posts/delete-post'
import { askReport } from '@/patterns/posts/report'
import type { ActionItem } from '@/ui/windows/action'
import { showConfirm } from '@/ui/windows/show-confirm'
import { editPulse } from './compose'
import { portalAddress, pulsePosts, type PulsePost } from './post'
import { usePulseStore } from './store'

const text = 'pulse.components.qv-pulse-more-actions'

/** The menu of a post. */
export function pulseActions(post: PulsePost): ActionItem[] {
  const isOwn = sameId(useAuthStore().userId, post.author.id)
  const { pinned, complained, editable } = post
  const { pinAccess } = usePulseStore()
  const action = (title: string, icon: string, run: (post: PulsePost) => unknown): ActionItem => ({
    title: t(`${text}.${title}`),
    icon,
    onClick: () => void run(post),
  })
  return [
    action('copy_link_action_button', 'link-url-copy', copyLink),
    pinAccess &&
      (pinned ? action('unpin_an_entry', 'unpin', unpin) : action('pin_post', 'pin', pin)),
    !isOwn && {
      ...action(
        complained ? 'complain_sended_action_button' : 'complain_send_action_button',
        'alert-octagon',
        report,
      ),
      disabled: complained,
    },
    editable && action('edit_post_action_button', 'border-color', editPulse),
    editable && {
      ...action('delete_post_action_button', 'delete', deletePulse),
      theme: 'danger-dim' as const,
    },
  ].filter((item) => item !== false)
}

const copyLink = ({ id }: PulsePost) =>
  copyText(portalAddress(id), t(`${text}.alert_copied_link_message`))

function askWith(name: string): Promise<boolean> {
  const words = (part: string) => t(`${text}.alert_replacement_${name}_post_${part}`)
  return showConfirm({
    title: words('header'),
    content: words('message'),
    ok: { title: words('action_button') },
    cancel: { title: words('cancel_button') },
  })
}

async function pin({ id }: PulsePost) {
  const store = usePulseStore()
  const isOnPage = trackPage()
  if (store.pinnedPost !== null && !(await askWith('pinned'))) return
  await pulsePosts.change(id, { pinned: true }, async () => {
    await sendQuery('set', store.pinPulse, id)
    if (isOnPage()) scrollToTop(500)
  })
}

async function unpin({ id }: PulsePost) {
  if (!(await askWith('unpinned'))) return
  const send = () => sendQuery('set', usePulseStore().unpinPulse, id)
  await pulsePosts.change(id, { pinned: false }, send)
}

function report({ id }: PulsePost) {
  askReport(text, {
    table: pulsePosts,
    id,
    send: (subject) => sendQuery('set', usePulseStore().sendComplaint, { articleId: id, subject }),
  })
}

const deletePulse = ({ id }: PulsePost) =>
  deleteWithUndo({
    table: pulsePosts,
    id,
    page: `/pulse/${id}`,
    feed: '/pulse',
    message: t(`${text}.alert_deleted_post_message`),
    undoText: t(`${text}.alert_delete_post_cancel_button`),
    send: () => sendQuery('set', usePulseStore().deletePulse, id, { isDurable: true }),
  })
