import { shallowRef } from 'vue'
import { isOlderThan, keptFor } from '@/core/elapsed'
import { accountKey } from '@/core/session/account-key'
import { localTable } from '@/core/store/local-table'

interface StoredDraft {
  value: unknown
  /** The fields without the user's changes, as JSON. */
  base?: string
  time: number
}

/** By user, portal and name. */
export const keptDrafts = localTable<StoredDraft>('drafts')

/** Grows with each `keepDraft` and `dropDraft`: a form can show by `draftNow` whether its draft is sent. */
const changes = shallowRef(0)

/** Owns the drafts of the pages before a session: they are deleted at the next sign-in. */
const guest = 'guest'
export const draftOwner = () => accountKey() || guest
const hour = 60 * 60_000

export interface OpenDraft {
  id: () => string
  save: () => void
  /** Shows a draft that was refused. */
  restore: (value: unknown) => void
}
export const openDrafts = new Set<OpenDraft>()

export function saveDrafts(): void {
  for (const { save } of openDrafts) save()
}
// A phone may end a hidden app without an event.
addEventListener('pagehide', saveDrafts)
document.addEventListener('visibilitychange', saveDrafts)

/** A draft with its newest words, whether its form is open or not. */
export function storedDraft(name: string): Omit<StoredDraft, 'time'> | undefined {
  void changes.value
  for (const { save } of formsOf(name)) save()
  return keptDrafts.get(`${accountKey()} ${name}`)
}
export const draftNow = (name: string): unknown => storedDraft(name)?.value

export const isDraftOpen = (name: string) => formsOf(name).length > 0
const formsOf = (name: string) =>
  [...openDrafts].filter(({ id }) => id() === `${accountKey()} ${name}`)

/** Stores a draft that has no open form. */
export function keepDraft(name: string, value: unknown, base?: string): void {
  const owner = accountKey()
  if (owner) keptDrafts.put(`${owner} ${name}`, { value, base, time: Date.now() })
  changes.value += 1
}

/** Restores a draft that the portal has refused after its form was left. */
export function returnDraft(name: string, value: unknown, base?: string): void {
  // A newer draft stays.
  if (draftNow(name) !== undefined) return
  keepDraft(name, value, base)
  for (const form of formsOf(name)) form.restore(value)
}

/** The changed record was deleted: keeps its draft as one for a new record, unless that has a draft already. */
export function moveDraft(name: string, to: string): void {
  const value = draftNow(name)
  if (value === undefined || draftNow(to) !== undefined) return
  dropDraft(name)
  returnDraft(to, value)
}

export function dropDraft(name: string): void {
  keptDrafts.remove(`${accountKey()} ${name}`)
  changes.value += 1
}

/** At sign-in, as another person may have written them. */
export function dropGuestDrafts(): void {
  for (const [id] of keptDrafts.all()) if (id.startsWith(`${guest} `)) keptDrafts.remove(id)
}

/** Guest drafts are deleted after an hour, as the next guest may be another person. */
export function dropOldDrafts(): void {
  for (const [id, { time }] of keptDrafts.all()) {
    const age = id.startsWith(`${guest} `) ? hour : keptFor
    if (isOlderThan(age, time)) keptDrafts.remove(id)
  }
  void import('./files')
    .then(({ dropOldFiles }) =>
      dropOldFiles(Date.now() - keptFor, JSON.stringify(keptDrafts.all())),
    )
    .catch(() => {})
}
