import {
  computed,
  nextTick,
  onScopeDispose,
  ref,
  toValue,
  watch,
  type MaybeRefOrGetter,
  type Ref,
} from 'vue'
import { debounce } from '@/core/debounce'
import { isRecord } from '@/core/is-record'
import { contentOf } from './content'
import { draftOwner, keptDrafts, openDrafts, type OpenDraft } from './drafts'
import { askMineOrTheirs, threeWayMerge } from './merge'

export interface Draft<T> {
  /** The fields. */
  draft: Ref<T>
  /** The draft was begun before this form was opened. */
  isRestored: Ref<boolean>
  /** The words or media differ from the record; formatting doesn't count. */
  isChanged: Readonly<Ref<boolean>>
  /** Deletes the draft and empties the fields. */
  discard: () => void
  /**
   * The portal has saved the draft: it is deleted, and its fields stay as they are. `name` is the name by which it
   * was sent, as the form may show the next record by now.
   */
  markSaved: (name?: string) => void
  /** The draft is being sent: changes of the record may be its own and aren't merged. */
  isSent: Ref<boolean>
  /** Merges the record, after it was read again. False if the user takes the newer version or hasn't decided. */
  mergeNewest: () => Promise<boolean> | true
}

/**
 * Keeps what the user writes until the portal has saved it: it is there again after a restart, a push, a failure,
 * a change of language or a new sign-in, for this user only.
 *
 *     const { draft, discard } = useDraft(`task/${id}`, () => ({ text: '', files: [] as FileItem[] }))
 *     if (await send(() => sendQuery('set', store.answer, draft.value))) discard()
 *
 * The name tells the kind and the record; while it is empty nothing is kept. Only plain data is kept; files that
 * aren't uploaded yet are kept by `useUploads({ draft })`.
 *
 * `empty` gives the untouched fields. For a record of the portal read them from its store: if it changes elsewhere,
 * untouched fields follow, and if the user has changed the same field, they are asked which version to keep.
 * `onDiscarded` runs when they take the newer one.
 */
export function useDraft<T>(
  name: MaybeRefOrGetter<string>,
  empty: () => T,
  onDiscarded = () => {},
): Draft<T> {
  const owner = draftOwner()
  const idOf = (name: string) => (name ? `${owner} ${name}` : '')
  /** The end of a session resets stores, and so may empty the fields: the draft stays. */
  const isOver = () => owner !== draftOwner()
  let id = idOf(toValue(name))
  let written = ''
  const base = ref('')
  const draft = ref() as Ref<T>
  const isRestored = ref(false)
  const isSent = ref(false)

  /** A copy, as forms change their fields in place. */
  const untouched = (): T => {
    const now = empty()
    return now === undefined ? now : JSON.parse(JSON.stringify(now))
  }

  function read(): void {
    const kept = id ? keptDrafts.get(id) : undefined
    isRestored.value = kept !== undefined
    isSent.value = false
    const merged = threeWayMerge(untouched(), kept ?? { value: untouched() })
    draft.value = merged.value
    base.value = merged.base
    written = JSON.stringify(draft.value)
    if (merged.hasConflict) void resolveConflict()
  }

  /** In place, as windows hold on to the record that they were given. */
  function setFields(value: T): void {
    if (JSON.stringify(value) === JSON.stringify(draft.value)) return
    if (isRecord(value) && isRecord(draft.value)) Object.assign(draft.value, value)
    else draft.value = value
  }

  /** The record has changed while the user is writing. */
  function mergeRecord(): void {
    if (isSent.value || isOver()) return
    const merged = threeWayMerge(untouched(), { value: draft.value, base: base.value })
    base.value = merged.base
    setFields(merged.value)
    if (merged.hasConflict) void resolveConflict()
  }

  let asking: Promise<boolean> | undefined
  const resolveConflict = () => (asking ??= askVersion().finally(() => (asking = undefined)))
  async function askVersion(): Promise<boolean> {
    const idBefore = id
    // The form's own window opens first.
    await nextTick()
    const takesNewer = await askMineOrTheirs()
    // Without an answer the question comes back with the form.
    if (takesNewer === undefined || id !== idBefore || isOver()) return false
    base.value = JSON.stringify(untouched())
    written = ''
    if (takesNewer) {
      onDiscarded()
      setFields(untouched())
      isRestored.value = false
    }
    save()
    return !takesNewer
  }

  function save(): void {
    const text = JSON.stringify(draft.value)
    if (!id || text === written || isOver()) return
    written = text
    if (text === base.value) keptDrafts.remove(id)
    else keptDrafts.put(id, { value: draft.value, base: base.value, time: Date.now() })
  }

  function markSaved(name?: string): void {
    const isOther = name !== undefined && idOf(name) !== id
    if (isOther) return keptDrafts.remove(idOf(name))
    isRestored.value = false
    written = base.value = JSON.stringify(draft.value)
    if (id && !isOver()) keptDrafts.remove(id)
  }
  function discard(): void {
    draft.value = untouched()
    markSaved()
  }

  const saveSoon = debounce(save, 300)
  watch(
    draft,
    () => {
      isSent.value = false
      // An upload may end while the app is hidden, where the phone can end it at any moment.
      if (document.hidden) save()
      else saveSoon()
    },
    { deep: true },
  )
  watch(
    () => toValue(name),
    (next) => {
      save()
      saveSoon.cancel()
      id = idOf(next)
      read()
    },
    { flush: 'sync' },
  )
  read()
  watch([() => JSON.stringify(untouched()), isSent], mergeRecord)

  function mergeNewest() {
    mergeRecord()
    return asking ?? true
  }
  function restore(value: unknown): void {
    const restored = threeWayMerge(untouched(), { value })
    base.value = restored.base
    setFields(restored.value)
  }
  const entry: OpenDraft = { id: () => id, save, restore }
  openDrafts.add(entry)
  onScopeDispose(() => {
    save()
    saveSoon.cancel()
    openDrafts.delete(entry)
  }, true)

  const isChanged = computed(
    () => contentOf(draft.value) !== contentOf(JSON.parse(base.value ?? 'null')),
  )
  return { draft, isRestored, isChanged, discard, markSaved, isSent, mergeNewest }
}
