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
import { contentOf } from './content'
import { author, keptDrafts, openDrafts, type OpenDraft } from './drafts'
import { askMineOrTheirs, isFields, threeWayMerge } from './merge'

export interface Draft<T> {
  /** What the fields hold. */
  draft: Ref<T>
  /** It was begun before this form was opened. */
  isRestored: Ref<boolean>
  /** It says something else than the record does. A word set in bold is no change. */
  isChanged: Readonly<Ref<boolean>>
  /** The portal has taken it, or its author has thrown it away: the fields are empty once more. */
  discard: () => void
  /**
   * The portal has taken it: it isn't kept any more, and stays in view until its form closes. `name` is the
   * one it was sent by, as the form may have turned to the next record since.
   */
  taken: (name?: string) => void
  /** Its words are on their way: what the portal tells of the record meanwhile may be these words. */
  isSent: Ref<boolean>
  /** The record was read anew: whether what is written may go out as it is. Its writer may be asked. */
  holds: () => Promise<boolean> | true
}

/**
 * What somebody is writing, kept while they type until the portal has taken it: it is there again after
 * a restart, a push, a failure, a change of language or a new sign-in, for this person only.
 *
 *     const { draft, discard } = useDraft(`task/${id}`, () => ({ text: '', files: [] as FileItem[] }))
 *     if (await send(() => sendQuery('set', store.answer, draft.value))) discard()
 *
 * The name tells the kind and the record; while it is empty nothing is kept. Only plain data lasts; files
 * that aren't on the portal yet are kept by `useUploads({ draft })`.
 *
 * `empty` gives what the fields hold untouched. Where that is a record of the portal, read it from its
 * store: when it changes elsewhere, before the form is opened again or while it is open, untouched fields
 * follow, and whoever has changed the same words is asked whose hold. `givenUp` hears when theirs don't.
 */
export function useDraft<T>(
  name: MaybeRefOrGetter<string>,
  empty: () => T,
  givenUp = () => {},
): Draft<T> {
  const owner = author()
  const idOf = (name: string) => (name ? `${owner} ${name}` : '')
  /** Stores that are emptied at the end of a session empty the fields, too. */
  const isOver = () => owner !== author()
  let id = idOf(toValue(name))
  let written = ''
  const base = ref('')
  const draft = ref() as Ref<T>
  const isRestored = ref(false)
  const isSent = ref(false)

  /** A copy: forms change what they hold in place. */
  const untouched = (): T => {
    const now = empty()
    return now === undefined ? now : JSON.parse(JSON.stringify(now))
  }

  function read(): void {
    const kept = id ? keptDrafts.get(id) : undefined
    isRestored.value = kept !== undefined
    isSent.value = false
    const begun = threeWayMerge(untouched(), kept ?? { value: untouched() })
    draft.value = begun.value
    base.value = begun.base
    written = JSON.stringify(draft.value)
    if (begun.hasConflict) void settle()
  }

  /** In place: windows change the very record that they were given. */
  function show(value: T): void {
    if (JSON.stringify(value) === JSON.stringify(draft.value)) return
    if (isFields(value) && isFields(draft.value)) Object.assign(draft.value, value)
    else draft.value = value
  }

  /** The record has changed while somebody is writing. */
  function mergeRecord(): void {
    if (isSent.value || isOver()) return
    const merged = threeWayMerge(untouched(), { value: draft.value, base: base.value })
    base.value = merged.base
    show(merged.value)
    if (merged.hasConflict) void settle()
  }

  let asking: Promise<boolean> | undefined
  const settle = () => (asking ??= decide().finally(() => (asking = undefined)))
  async function decide(): Promise<boolean> {
    const idBefore = id
    // The window that the form stands in opens first.
    await nextTick()
    const takesNewer = await askMineOrTheirs()
    // Left open, the question comes back with the form.
    if (takesNewer === undefined || id !== idBefore || isOver()) return false
    base.value = JSON.stringify(untouched())
    written = ''
    if (takesNewer) {
      givenUp()
      show(untouched())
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

  function taken(name?: string): void {
    const isPast = name !== undefined && idOf(name) !== id
    if (isPast) return keptDrafts.remove(idOf(name))
    isRestored.value = false
    written = base.value = JSON.stringify(draft.value)
    if (id && !isOver()) keptDrafts.remove(id)
  }
  function discard(): void {
    draft.value = untouched()
    taken()
  }

  const saveSoon = debounce(save, 300)
  watch(
    draft,
    () => {
      isSent.value = false
      // A file may arrive while the app is out of sight, where it can end at any moment.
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

  function holds() {
    mergeRecord()
    return asking ?? true
  }
  function take(value: unknown): void {
    const returned = threeWayMerge(untouched(), { value })
    base.value = returned.base
    show(returned.value)
  }
  const entry: OpenDraft = { id: () => id, save, take }
  openDrafts.add(entry)
  onScopeDispose(() => {
    save()
    saveSoon.cancel()
    openDrafts.delete(entry)
  }, true)

  const isChanged = computed(
    () => contentOf(draft.value) !== contentOf(JSON.parse(base.value ?? 'null')),
  )
  return { draft, isRestored, isChanged, discard, taken, isSent, holds }
}
