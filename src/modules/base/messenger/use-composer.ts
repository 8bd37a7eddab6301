import { computed, onScopeDispose, watch } from 'vue'
import { draftNow, dropDraft } from '@/core/drafts/drafts'
import { useDraft } from '@/core/drafts/use-draft'
import { sendInQueue } from '@/core/offline/unsent-items'
import { sendQuery } from '@/core/offline/send-query'
import {
  cleanHtmlString,
  contentKey,
  type MessageContent,
  type MessengerChat,
  type MessengerMessage,
} from './chat'
import { chatField } from './field'
import { findMessage, useMessengerStore } from './store'

const editDraftName = ({ id }: MessengerMessage) => `message/${id}`

/**
 * The text and files in the message field: a new message, or an older one that is being edited. Each has
 * its own draft, which is there again when the chat is opened the next time.
 */
export function useComposer(chat: () => MessengerChat, isLoaded: () => boolean) {
  const messenger = useMessengerStore()
  const { id: chatId } = chat()
  const field = chatField(chatId)
  const { draft: newMessage } = field
  // The list of chats shows the draft.
  onScopeDispose(() => void field.save.flush())
  watch(isLoaded, (isReady) => isReady && field.showPortalDraft(chat().message), {
    immediate: true,
  })

  const editing = computed({
    get: () => newMessage.value.edited,
    set: (message) => (newMessage.value.edited = message),
  })
  // The message may have been changed on another device.
  watch(
    () => findMessage(chatId, editing.value?.id),
    (message) => message && (editing.value = message),
    { immediate: true },
  )
  const { draft: edit, discard: discardEdit } = useDraft<MessageContent>(
    () => (editing.value ? editDraftName(editing.value) : ''),
    () => {
      const { text = '', files = [] } = editing.value ?? {}
      return { text, files }
    },
  )
  const content = computed(() => (editing.value ? edit.value : newMessage.value))
  const text = computed({
    get: () => content.value.text,
    set: (text) => (content.value.text = text),
  })
  const files = computed({
    get: () => content.value.files,
    set: (files) => (content.value.files = files),
  })

  function cancelEdit() {
    discardEdit()
    editing.value = null
  }

  async function send(): Promise<void> {
    const message = { text: cleanHtmlString(text.value), files: [...files.value] }
    const edited = editing.value
    if (edited) {
      editing.value = null
      return sendEdit(edited, message)
    }
    const sending = sendInQueue(`chat/${chatId}`, messenger.sendMessage, { chatId, ...message })
    Object.assign(newMessage.value, { text: '', files: [] })
    await sending
  }

  /** Shows the edit at once. If the portal refuses it, the field is back in editing mode. */
  async function sendEdit(message: MessengerMessage, change: MessageContent) {
    const { id } = message
    const draft = editDraftName(message)
    const newMessageBefore = contentKey(newMessage.value)
    const run = () => {
      const options = { draft, refetch: messenger.getMessage, ifGone: `chat/${chatId}` }
      return sendQuery('set', messenger.editMessage, { chatId, id, ...change }, options)
    }
    if (await field.messages.change(id, change, run, (edited) => edited)) return dropDraft(draft)
    // If the user is writing something else, the refused edit shows when they edit the message again.
    const isUnused = !editing.value && contentKey(newMessage.value) === newMessageBefore
    if (!isUnused || !draftNow(draft)) return
    const isDeleted = findMessage(chatId, id)?.deleted === true
    if (!isDeleted || newMessageBefore !== '') return void (editing.value = message)
    // The message was deleted meanwhile: its text becomes a new one.
    Object.assign(newMessage.value, change)
    dropDraft(draft)
  }

  return {
    text,
    files,
    editing,
    send,
    cancelEdit,
    /** The name of the draft to which uploads belong. */
    draft: () => (editing.value ? editDraftName(editing.value) : `chat/${chatId}`),
  }
}
