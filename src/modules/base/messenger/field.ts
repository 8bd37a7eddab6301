import { effectScope, watch, type Ref } from 'vue'
import { debounce, type Debounced } from '@/core/debounce'
import { useDraft } from '@/core/drafts/use-draft'
import { olderAnswers } from '@/core/portal/in-flight'
import { useAuthStore } from '@/core/session/auth'
import type { Id } from '@/core/store/entities'
import { optimisticRecords, type OptimisticRecords } from '@/core/store/optimistic'
import { wordsKey, type MessageWords, type MessengerMessage } from './chat'
import { isSendingTo } from './outbox'
import { findMessage, useMessengerStore } from './store'

interface Written extends MessageWords {
  /** The draft as the portal holds it; null where it may have another one: it didn’t answer yet. */
  saved: string | null
  /** The older message that is being changed; its new words are a draft of their own. */
  edited: MessengerMessage | null
}

/** The field under a chat. It outlives the screen, as what is on its way from it does. */
export interface ChatField {
  written: Ref<Written>
  /** Takes up the draft that the portal has told. */
  take: (draft: MessengerMessage | null | undefined) => unknown
  /** Gives the draft to the portal once the typing rests. */
  save: Debounced<[], Promise<void>>
  /** Changes of older messages outlive the screen, too. */
  messages: OptimisticRecords<MessengerMessage>
}

const fields = new Map<string, ChatField>()

export function chatField(chatId: Id): ChatField {
  const key = String(chatId)
  let field = fields.get(key)
  if (!field) fields.set(key, (field = effectScope(true).run(() => newField(chatId))!))
  return field
}

/** The phone keeps what is being written at once, the portal soon after it. */
function newField(chatId: Id): ChatField {
  const messenger = useMessengerStore()
  const auth = useAuthStore()
  const { draft: written } = useDraft<Written>(`chat/${chatId}`, () => ({
    text: '',
    files: [],
    saved: '',
    edited: null,
  }))
  let isSaving = false
  /** The portal may still tell of a former draft. */
  let isOlderComing = () => false
  const isBusy = () => isSaving || isSendingTo(chatId)

  const save = debounce(async () => {
    const now = wordsKey(written.value)
    if (isBusy() || now === written.value.saved || !auth.isSignedIn) return
    isSaving = true
    const { text, files } = written.value
    // Sent meanwhile, the same words would come back as a draft if the app ended now.
    written.value.saved = null
    // What couldn't be saved goes along with the next change.
    const isDone = await messenger.saveDraft({ chatId, text, files }).then(
      () => true,
      () => false,
    )
    isSaving = false
    isOlderComing = olderAnswers()
    if (isDone) written.value.saved = now
    if (wordsKey(written.value) !== now) save()
  }, 500)
  watch(
    () => wordsKey(written.value),
    () => save(),
  )
  // The draft of what has been sent is still there.
  watch(
    () => isSendingTo(chatId),
    (isSending) => isSending || save(),
  )

  return {
    written,
    save,
    messages: optimisticRecords<MessengerMessage>({
      read: (id) => findMessage(chatId, id),
      write: (id, news) => messenger.changeMessage(chatId, { ...news, id }),
      remove: (id) => messenger.changeMessage(chatId, { id, deleted: true }),
    }),
    take(message) {
      // Whoever has written something that the portal doesn't know goes on with that.
      if (wordsKey(written.value) !== written.value.saved) return save()
      if (isBusy() || isOlderComing()) return
      const { text, files } = message?.draft ? message : { text: '', files: [] }
      Object.assign(written.value, { text, files, saved: wordsKey({ text, files }) })
    },
  }
}
