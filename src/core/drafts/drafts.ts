import { onScopeDispose, ref, toValue, watch, type MaybeRefOrGetter, type Ref } from 'vue'
import { debounce } from '@/core/debounce'
import { currentOwner } from '@/core/session/owner'
import { localTable } from '@/core/store/local-table'
import { dropOldFiles } from './files'

interface StoredDraft {
  value: unknown
  /** What the fields held before, as JSON. */
  from?: string
  time: number
}

const table = localTable<StoredDraft>('drafts')
const month = 30 * 24 * 60 * 60_000

/** On the pages before a session nobody is known: what is typed there stays until somebody signs in. */
const nobody = 'nobody'
const author = () => currentOwner() || nobody
const hour = 60 * 60_000

/** What the open forms hold is written at once when the app may end. */
const open = new Map<() => void, () => string>()
export function saveDrafts(): void {
  for (const save of open.keys()) save()
}
// A phone ends an app without a word once it is out of sight.
addEventListener('pagehide', saveDrafts)
document.addEventListener('visibilitychange', saveDrafts)

export interface Draft<T> {
  /** What the fields hold. */
  draft: Ref<T>
  /** It was begun before this form was opened. */
  isRestored: Ref<boolean>
  /** Words that it changes were changed elsewhere, too, since it was begun. */
  isOutdated: Ref<boolean>
  /** The portal has taken it, or its author has thrown it away: the fields are empty once more. */
  discard: () => void
}

/**
 * What somebody is writing, kept while they type until the portal has taken it: it is there again after
 * a restart, a push, a failure, a change of language or a new sign-in, for this person only.
 *
 *     const { draft, discard } = useDraft(`task/${id}`, () => ({ text: '', files: [] as FileItem[] }))
 *     if (await send(() => sendQuery('set', store.answer, draft.value))) discard()
 *
 * The name tells the kind and the record; while it is empty nothing is kept. Only plain data lasts; files
 * that aren't on the portal yet are kept by `useUploads({ draft })`. `empty` gives what the fields hold
 * untouched: of a record that was changed elsewhere meanwhile the draft brings only what it changed itself.
 */
export function useDraft<T>(name: MaybeRefOrGetter<string>, empty: () => T): Draft<T> {
  const owner = author()
  const idOf = (name: string) => (name ? `${owner} ${name}` : '')
  /** Stores that are emptied at the end of a session empty the fields, too. */
  const isOver = () => owner !== author()
  let id = idOf(toValue(name))
  let written = ''
  let from = ''
  const draft = ref() as Ref<T>
  const isRestored = ref(false)
  const isOutdated = ref(false)

  function read(): void {
    const kept = id ? table.get(id) : undefined
    isRestored.value = kept !== undefined
    const taken = takeUp(kept, empty())
    from = taken.from
    isOutdated.value = taken.isOutdated
    draft.value = taken.value
    written = JSON.stringify(draft.value)
  }

  function save(): void {
    const text = JSON.stringify(draft.value)
    if (!id || text === written || isOver()) return
    written = text
    if (text === from) table.remove(id)
    else table.put(id, { value: draft.value, from, time: Date.now() })
  }

  const saveSoon = debounce(save, 300)
  // A file may arrive while the app is out of sight, where it can end at any moment.
  watch(draft, () => (document.hidden ? save() : saveSoon()), { deep: true })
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

  open.set(save, () => id)
  onScopeDispose(() => {
    save()
    saveSoon.cancel()
    open.delete(save)
  }, true)

  return {
    draft,
    isRestored,
    isOutdated,
    discard() {
      draft.value = empty()
      isRestored.value = isOutdated.value = false
      written = from = JSON.stringify(draft.value)
      if (id && !isOver()) table.remove(id)
    },
  }
}

/**
 * What was written goes over the present fields. The others may have been changed elsewhere meanwhile, and
 * a newer version of the app may have more of them.
 */
function takeUp<T>(kept: StoredDraft | undefined, present: T) {
  const from = JSON.stringify(present)
  if (!kept) return { value: present, from, isOutdated: false }
  const isRecord = typeof present === 'object' && present !== null && !Array.isArray(present)
  if (!isRecord) return { value: kept.value as T, from: kept.from ?? from, isOutdated: false }
  const before = { ...present, ...JSON.parse(kept.from ?? '{}') }
  const written = Object.entries(Object(kept.value)).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(before[name]),
  )
  const now: Record<string, unknown> = Object(present)
  return {
    isOutdated: written.some(
      ([name, value]) => typeof value === 'string' && ![value, before[name]].includes(now[name]),
    ),
    value: { ...present, ...Object.fromEntries(written) },
    from: JSON.stringify({
      ...present,
      ...Object.fromEntries(written.map(([name]) => [name, before[name]])),
    }),
  }
}

/** What a draft holds at this moment, whether its form is open or not. */
export function draftNow(name: string): unknown {
  saveDrafts()
  return table.get(`${currentOwner()} ${name}`)?.value
}

/** Whether somebody has its form before them. */
export function isDraftOpen(name: string): boolean {
  return [...open.values()].some((idOf) => idOf() === `${currentOwner()} ${name}`)
}

/** Puts words back that the portal has refused when nobody waited for its answer any more. */
export function keepDraft(name: string, value: unknown): void {
  const owner = currentOwner()
  if (owner) table.put(`${owner} ${name}`, { value, time: Date.now() })
}

/** The portal has taken it while its form was closed. */
export function dropDraft(name: string): void {
  table.remove(`${currentOwner()} ${name}`)
}

/** Somebody signs in, who needn't be the one that was typing. */
export function dropDraftsOfNobody(): void {
  for (const [id] of table.all()) if (id.startsWith(`${nobody} `)) table.remove(id)
}

/** Nobody has come back to them for a month, or for an hour where the next one may be somebody else. */
export function dropOldDrafts(): void {
  const monthAgo = Date.now() - month
  for (const [id, { time }] of table.all()) {
    const isOfNobody = id.startsWith(`${nobody} `)
    if (time < (isOfNobody ? Date.now() - hour : monthAgo)) table.remove(id)
  }
  void dropOldFiles(monthAgo)
}
