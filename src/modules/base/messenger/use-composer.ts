import { computed, onScopeDispose, watch } from 'vue'
import { draftNow, dropDraft } from '@/core/drafts/drafts'
import { useDraft } from '@/core/drafts/use-draft'
import { sendInQueue } from '@/core/offline/own-queue'
import { sendQuery } from '@/core/offline/send-query'
import {
  cleanHtmlString,
  wordsKey,
  type MessageWords,
  type MessengerChat,
  type MessengerMessage,
} from './chat'
import { chatField } from './field'
import { findMessage, useMessengerStore } from './store'

const draftOf = ({ id }: MessengerMessage) => `message/${id}`

/**
 * What is being written in a chat: a new message, or a change to an older one. Both are there again when
 * the chat is opened the next time, and neither costs the other.
 */
export function useComposer(chat: () => MessengerChat, isLoaded: () => boolean) {
  const messenger = useMessengerStore()
  const { id: chatId } = chat()
  const field = chatField(chatId)
  const { written } = field
  // The list of chats shows it at once.
  onScopeDispose(() => void field.save.flush())
  watch(isLoaded, (isThere) => isThere && field.take(chat().message), { immediate: true })

  const editing = computed({
    get: () => written.value.edited,
    set: (message) => (written.value.edited = message),
  })
  // It may have been changed elsewhere since the chat was last open.
  watch(
    () => findMessage(chatId, editing.value?.id),
    (now) => now && (editing.value = now),
    { immediate: true },
  )
  const { draft: change, discard: dropChange } = useDraft<MessageWords>(
    () => (editing.value ? draftOf(editing.value) : ''),
    () => {
      const { text = '', files = [] } = editing.value ?? {}
      return { text, files }
    },
  )
  const words = computed(() => (editing.value ? change.value : written.value))
  const text = computed({
    get: () => words.value.text,
    set: (text) => (words.value.text = text),
  })
  const files = computed({
    get: () => words.value.files,
    set: (files) => (words.value.files = files),
  })

  function cancelEdit() {
    dropChange()
    editing.value = null
  }

  async function send(): Promise<void> {
    const message = { text: cleanHtmlString(text.value), files: [...files.value] }
    const edited = editing.value
    if (edited) {
      editing.value = null
      return edit(edited, message)
    }
    const sending = sendInQueue(`chat/${chatId}`, messenger.sendMessage, { chatId, ...message })
    Object.assign(written.value, { text: '', files: [] })
    await sending
  }

  /** Shows the change at once; one that is refused goes back into the field. */
  async function edit(message: MessengerMessage, change: MessageWords) {
    const { id } = message
    const draft = draftOf(message)
    const around = wordsKey(written.value)
    const run = () => {
      const options = { draft, refetch: messenger.getMessage, ifGone: `chat/${chatId}` }
      return sendQuery('set', messenger.editMessage, { chatId, id, ...change }, options)
    }
    if (await field.messages.change(id, change, run, (edited) => edited)) return dropDraft(draft)
    // Whoever is writing something else by now finds it when they change the message again.
    const isFree = !editing.value && wordsKey(written.value) === around
    if (!isFree || !draftNow(draft)) return
    // Of one that is gone they can only be written anew.
    const isGone = findMessage(chatId, id)?.deleted === true && around === ''
    if (!isGone) return void (editing.value = message)
    Object.assign(written.value, change)
    dropDraft(draft)
  }

  return {
    text,
    files,
    editing,
    send,
    cancelEdit,
    /** The name of the draft: files on their way belong to it. */
    draft: () => (editing.value ? draftOf(editing.value) : `chat/${chatId}`),
  }
}
