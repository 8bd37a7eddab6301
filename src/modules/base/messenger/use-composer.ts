import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { debounce } from '@/core/debounce'
import { tellFailure, tellReason } from '@/core/messages/tell-failure'
import { isQueued } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { useAuthStore } from '@/core/session/auth'
import type { FileItem } from '@/ui/files/file'
import { cleanHtmlString, isSame, type MessengerChat, type MessengerMessage } from './chat'
import { useMessengerStore } from './store'

interface Content {
  text: string
  files: readonly FileItem[]
}

/** Messages go out one after the other: they arrive in the order in which they were written. */
let turn: Promise<unknown> = Promise.resolve()

/**
 * What is being written in a chat: a new message, whose draft the portal keeps, or a change to an older
 * one. Both are there again when the chat is opened the next time.
 */
export function useComposer(chat: () => MessengerChat, isLoaded: () => boolean) {
  const messenger = useMessengerStore()
  const auth = useAuthStore()
  const text = ref('')
  const files = shallowRef<FileItem[]>([])
  const editing = computed(() => messenger.editingMessages[String(chat().id)])

  const content = (now: Content = { text: text.value, files: files.value }) =>
    JSON.stringify([now.text, now.files.map(({ id }) => id)])
  function write(now: Content) {
    text.value = now.text
    files.value = [...now.files]
  }

  /** The draft as the portal holds it. */
  let saved = content()
  /** While an older message is being changed: the new one that had been begun before. */
  let begun: Content | undefined
  function takeDraft() {
    const { message } = chat()
    // Whoever has begun to write meanwhile goes on.
    if (!message?.draft || content(begun) !== saved) return
    if (begun) begun = message
    else write(message)
    saved = content(message)
  }
  takeDraft()
  watch(isLoaded, takeDraft)
  watch(
    editing,
    (message) => {
      if (message) {
        begun ??= { text: text.value, files: files.value }
        write(message)
      } else if (begun) {
        write(begun)
        begun = undefined
      }
    },
    { immediate: true, flush: 'sync' },
  )

  let isSaving = false
  let sending = 0
  const save = debounce(async () => {
    const now = content()
    const mustWait = isSaving || sending > 0 || Boolean(editing.value)
    if (mustWait || now === saved || !auth.isSignedIn) return
    isSaving = true
    const draft = { chatId: chat().id, text: text.value, files: files.value }
    // What couldn't be saved goes along with the next change.
    const isDone = await messenger.saveDraft(draft).then(
      () => true,
      () => false,
    )
    isSaving = false
    if (isDone) saved = now
    if (content() !== now) save()
  }, 500)
  watch([text, files], () => save())
  onScopeDispose(() => void save.flush())

  async function send(): Promise<void> {
    const message = { text: cleanHtmlString(text.value), files: files.value }
    const { id: chatId } = chat()
    const edited = editing.value
    if (edited) messenger.deleteEditingMessage(chatId)
    else write({ text: '', files: [] })
    const outgoing = edited ? undefined : messenger.addOutgoing({ chatId, ...message })
    sending += 1
    turn = turn.then(() =>
      outgoing
        ? sendQuery('set', messenger.sendMessage, outgoing).catch(tellReason)
        : edit(edited!, message),
    )
    await turn
    sending -= 1
    // The draft of what has been sent is still there.
    save()
  }

  /** Shows the change at once; one that is refused goes back into the field. */
  async function edit({ id }: MessengerMessage, change: { text: string; files: FileItem[] }) {
    const { id: chatId } = chat()
    const before = messenger.pages[String(chatId)]?.items.find((item) => isSame(item.id, id))
    messenger.changeMessage(chatId, { id, ...change })
    try {
      await sendQuery('set', messenger.editMessage, { chatId, id, ...change })
    } catch (error) {
      tellFailure(error)
      if (isQueued(error) || !before) return
      messenger.changeMessage(chatId, before)
      if (!text.value) messenger.setEditingMessage(chatId, { ...before, ...change })
    }
  }

  return { text, files, editing, send, cancelEdit: () => messenger.deleteEditingMessage(chat().id) }
}
