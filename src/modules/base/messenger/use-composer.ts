import { computed, onScopeDispose, watch } from 'vue'
import { dropDraft, keepDraft, useDraft } from '@/core/drafts/drafts'
import { tellFailure } from '@/core/portal/tell-failure'
import { isQueued } from '@/core/offline/offline-error'
import { sendInLane } from '@/core/offline/lane'
import { refusalOf } from '@/core/offline/outcomes'
import { sendQuery } from '@/core/offline/send-query'
import { sameId, type Id } from '@/core/store/entities'
import {
  cleanHtmlString,
  wordsKey,
  type MessageWords,
  type MessengerChat,
  type MessengerMessage,
} from './chat'
import { chatField } from './field'
import { useMessengerStore } from './store'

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
  const shown = (id?: Id) =>
    messenger.pages[String(chatId)]?.items.find((item) => sameId(item.id, id))
  const { draft: change, discard: dropChange } = useDraft<MessageWords>(
    () => (editing.value ? draftOf(editing.value) : ''),
    () => {
      const { text = '', files = [] } = shown(editing.value?.id) ?? editing.value ?? {}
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
    if (editing.value) {
      const edited = editing.value
      cancelEdit()
      return field.inTurn(() => edit(edited, message))
    }
    const sending = sendInLane(`chat/${chatId}`, messenger.sendMessage, { chatId, ...message })
    Object.assign(written.value, { text: '', files: [] })
    await sending
  }

  /** Shows the change at once; one that is refused goes back into the field. */
  async function edit(message: MessengerMessage, change: MessageWords) {
    const { id } = message
    const draft = draftOf(message)
    const before = shown(id)
    const around = wordsKey(written.value)
    messenger.changeMessage(chatId, { id, ...change })
    keepDraft(draft, change)
    try {
      await sendQuery('set', messenger.editMessage, { chatId, id, ...change }, { draft })
      dropDraft(draft)
    } catch (error) {
      const revert = () => before && messenger.changeMessage(chatId, before)
      if (isQueued(error)) {
        dropDraft(draft)
        return void refusalOf(error.id).then((refusal) => refusal && revert())
      }
      tellFailure(error)
      revert()
      // Whoever is writing something else by now finds it when they change the message again.
      if (!editing.value && wordsKey(written.value) === around) editing.value = message
    }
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
