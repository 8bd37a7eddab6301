import { plainLines } from '@/core/html/text'
import { copyText } from '@/core/phone/clipboard'
import { sendQuery } from '@/core/offline/send-query'
import { useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { askReport } from '@/patterns/posts/report'
import { showActionSheet } from '@/ui/windows/show-action-sheet'
import { comments, isSticker, type Comment } from './comment'
import { useCommentsStore } from './store'

const text = 'comments.views.ModalCommentActions'

interface Handlers {
  reply: () => void
  edit: () => void
  remove: () => void
}

/** The names of the actions that the user has for a comment. */
export function allowedActions(comment: Comment, userId: Id | undefined): string[] {
  const isOwn = sameId(comment.author.id, userId)
  const hasText = comment.text !== '' || comment.files.length === 0
  const allowed: [name: string, isAllowed: boolean][] = [
    ['reply', true],
    ['copy', hasText && !isSticker(comment)],
    ['report', !isOwn],
    ['edit', isOwn && comment.editable && !isSticker(comment)],
    ['remove', isOwn && comment.editable],
  ]
  return allowed.filter(([, isAllowed]) => isAllowed).map(([name]) => name)
}

const complain = (id: Id) =>
  askReport(text, {
    table: comments,
    id,
    send: (subject) =>
      sendQuery('set', useCommentsStore().sendCommentComplaint, { commentId: id, subject }),
  })

export function openCommentActions(
  comment: Comment,
  handlers: Handlers,
  onBeforeClosed: () => void,
): void {
  const { complained } = comment
  const report = complained ? 'complain_sended_action_button' : 'complain_send_action_button'
  const all: Record<string, { title: string; icon: string; run: () => unknown }> = {
    reply: { title: 'reply_action_button', icon: 'reply', run: handlers.reply },
    copy: {
      title: 'copy_action_button',
      icon: 'outline-content-copy',
      run: () => copyText(plainLines(comment.text), t(`${text}.alert_copied_link_message`)),
    },
    report: { title: report, icon: 'alert-octagon', run: () => complain(comment.id) },
    edit: { title: 'edit_post_action_button', icon: 'border-color', run: handlers.edit },
    remove: { title: 'delete_post_action_button', icon: 'delete', run: handlers.remove },
  }
  let runChosen = () => {}
  showActionSheet({
    actions: allowedActions(comment, useAuthStore().userId).map((name) => {
      const { title, icon, run } = all[name]!
      return {
        title: t(`${text}.${title}`),
        icon,
        theme: name === 'remove' ? 'danger-dim' : undefined,
        disabled: name === 'report' && complained,
        onClick(close) {
          runChosen = () => void run()
          close()
        },
      }
    }),
    onBeforeClosed,
    // Run the action after closing: the sheet restores the focus, and the action may move it to the field.
    onClosed: () => runChosen(),
  })
}
