import { effectScope, watch, type Ref } from 'vue'
import { debounce, type Debounced } from '@/core/debounce'
import { useDraft } from '@/core/drafts/use-draft'
import { olderAnswers } from '@/core/portal/in-flight'
import { useAuthStore } from '@/core/session/auth'
import type { Id } from '@/core/store/entities'
import { optimisticRecords, type OptimisticRecords } from '@/core/store/optimistic'
import { contentKey, type MessageContent, type MessengerMessage } from './chat'
import { isSendingTo } from './outbox'
import { findMessage, useMessengerStore } from './store'

interface ChatDraft extends MessageContent {
  /** The `contentKey` of the draft on the portal; null while that is unknown. */
  saved: string | null
  /** The message that is being edited. Its new text is a draft of its own. */
  edited: MessengerMessage | null
}

/** The field under a chat. It exists as long as the app, because requests go on when the chat is closed. */
export interface ChatField {
  draft: Ref<ChatDraft>
  /** Shows the portal's draft, unless there is a newer one here. */
  showPortalDraft: (draft: MessengerMessage | null | undefined) => unknown
  /** Sends the draft to the portal when the user pauses. */
  save: Debounced<[], Promise<void>>
  /** For edits of older messages. */
  messages: OptimisticRecords<MessengerMessage>
}

const fields = new Map<string, ChatField>()

export function chatField(chatId: Id): ChatField {
  const key = String(chatId)
  let field = fields.get(key)
  if (!field) fields.set(key, (field = effectScope(true).run(() => newField(chatId))!))
  return field
}

/** A draft is stored on the phone at once and on the portal soon after. */
function newField(chatId: Id): ChatField {
  const messenger = useMessengerStore()
  const auth = useAuthStore()
  const { draft } = useDraft<ChatDraft>(`chat/${chatId}`, () => ({
    text: '',
    files: [],
    saved: '',
    edited: null,
  }))
  let isSaving = false
  /** An answer with an older draft may still arrive. */
  let isOlderComing = () => false
  const isBusy = () => isSaving || isSendingTo(chatId)

  const save = debounce(async () => {
    const key = contentKey(draft.value)
    if (isBusy() || key === draft.value.saved || !auth.isSignedIn) return
    isSaving = true
    const { text, files } = draft.value
    // Unknown until the portal answers. If the user sends the message meanwhile and the app is closed,
    // the portal's draft would otherwise show again.
    draft.value.saved = null
    // A failed draft is saved with the next change.
    const isDone = await messenger.saveDraft({ chatId, text, files }).then(
      () => true,
      () => false,
    )
    isSaving = false
    isOlderComing = olderAnswers()
    if (isDone) draft.value.saved = key
    if (contentKey(draft.value) !== key) save()
  }, 500)
  watch(
    () => contentKey(draft.value),
    () => save(),
  )
  // After a message was sent the portal still has its draft.
  watch(
    () => isSendingTo(chatId),
    (isSending) => isSending || save(),
  )

  return {
    draft,
    save,
    messages: optimisticRecords<MessengerMessage>({
      read: (id) => findMessage(chatId, id),
      write: (id, update) => messenger.changeMessage(chatId, { ...update, id }),
      remove: (id) => messenger.changeMessage(chatId, { id, deleted: true }),
    }),
    showPortalDraft(message) {
      // The phone's draft is newer.
      if (contentKey(draft.value) !== draft.value.saved) return save()
      if (isBusy() || isOlderComing()) return
      const { text, files } = message?.draft ? message : { text: '', files: [] }
      Object.assign(draft.value, { text, files, saved: contentKey({ text, files }) })
    },
  }
}
