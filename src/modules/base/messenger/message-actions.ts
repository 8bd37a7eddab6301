import type { InjectionKey } from 'vue'
import { discardRequest, hasFailed, sendAgain } from '@/core/offline/unsent-items'
import { sendQuery } from '@/core/offline/send-query'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import type { ActionItem } from '@/ui/windows/action'
import { confirmAndRun } from '@/ui/windows/show-confirm'
import type { MessengerChat, MessengerMessage } from './chat'
import { chatField } from './field'
import type { OutgoingMessage } from './outbox'
import { useMessengerStore } from './store'

/** Injected, not a prop: a prop would draw all messages again with every change of the chat. */
export const chatKey: InjectionKey<() => MessengerChat> = Symbol('chat')

const text = 'messenger.components.qv-messenger-message'

/** The menu of the user's own message. */
export function messageActions(message: MessengerMessage, chat: MessengerChat): ActionItem[] {
  const { deletable, editable, deleted } = message
  const actions: (ActionItem | false)[] = [
    deletable &&
      !deleted && {
        id: 1,
        icon: 'delete',
        theme: 'danger-dim',
        title: t(`${text}.action_delete`),
        onClick: () => void deleteMyMessage(message, chat),
      },
    editable &&
      !deleted &&
      !chat.user.deleted && {
        id: 2,
        icon: 'pen',
        title: t(`${text}.action_edit`),
        onClick: () => void (chatField(chat.id).draft.value.edited = message),
      },
  ]
  return actions.filter((action) => action !== false)
}

async function deleteMyMessage({ id }: MessengerMessage, chat: MessengerChat) {
  const messenger = useMessengerStore()
  const isDone = await confirmAndRun({
    title: t(`${text}.alert.title`),
    content: t(`${text}.alert.content`),
    ok: { title: t(`${text}.alert.ok`), theme: 'danger-dim' },
    cancel: { title: t(`${text}.alert.cancel`) },
    run: () => sendQuery('post', messenger.deleteMessage, { chatId: chat.id, id }),
  })
  if (isDone) {
    void showToast({ id: 'message-deleted', message: t(`${text}.alert.deleted`), duration: 2000 })
  }
}

/** The menu of a message that couldn't be sent. */
export function outgoingActions(message: OutgoingMessage): ActionItem[] {
  if (!hasFailed(message)) return []
  return [
    {
      id: 1,
      icon: 'refresh',
      title: t(`${text}.action_again`),
      onClick: () => void sendAgain(message),
    },
    {
      id: 2,
      icon: 'delete',
      theme: 'danger-dim',
      title: t(`${text}.action_delete`),
      onClick: () => discardRequest(message),
    },
  ]
}
