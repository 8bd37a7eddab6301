import { isOlderThan, keptFor } from '@/core/elapsed'
import { accountKey } from '@/core/session/account-key'
import { localTable } from '@/core/store/local-table'

interface StoredDraft {
  value: unknown
  /** What the fields held before, as JSON. */
  base?: string
  time: number
}

/** By their person, portal and name. */
export const keptDrafts = localTable<StoredDraft>('drafts')

/** On the pages before a session nobody is known: what is typed there stays until somebody signs in. */
const nobody = 'nobody'
export const author = () => accountKey() || nobody
const hour = 60 * 60_000

export interface OpenDraft {
  id: () => string
  save: () => void
  /** Its words come back. */
  take: (value: unknown) => void
}
export const openDrafts = new Set<OpenDraft>()

/** What the open forms hold is written at once when the app may end. */
export function saveDrafts(): void {
  for (const { save } of openDrafts) save()
}
// A phone ends an app without a word once it is out of sight.
addEventListener('pagehide', saveDrafts)
document.addEventListener('visibilitychange', saveDrafts)

/** A draft as it is at this moment, whether its form is open or not. */
export function storedDraft(name: string): Omit<StoredDraft, 'time'> | undefined {
  for (const { save } of formsOf(name)) save()
  return keptDrafts.get(`${accountKey()} ${name}`)
}
export const draftNow = (name: string): unknown => storedDraft(name)?.value

/** Whether somebody has its form before them. */
export const isDraftOpen = (name: string) => formsOf(name).length > 0
const formsOf = (name: string) =>
  [...openDrafts].filter(({ id }) => id() === `${accountKey()} ${name}`)

/** For what is written without an open form. */
export function keepDraft(name: string, value: unknown, base?: string): void {
  const owner = accountKey()
  if (owner) keptDrafts.put(`${owner} ${name}`, { value, base, time: Date.now() })
}

/** Puts words back that the portal has refused when nobody waited for its answer any more. */
export function returnDraft(name: string, value: unknown, base?: string): void {
  // Words that were begun since stay.
  if (draftNow(name) !== undefined) return
  keepDraft(name, value, base)
  for (const form of formsOf(name)) form.take(value)
}

/** A change whose record is gone can only be written anew, where nothing else has been begun. */
export function moveDraft(name: string, to: string): void {
  const value = draftNow(name)
  if (value === undefined || draftNow(to) !== undefined) return
  dropDraft(name)
  returnDraft(to, value)
}

/** The portal has taken it while its form was closed. */
export function dropDraft(name: string): void {
  keptDrafts.remove(`${accountKey()} ${name}`)
}

/** Somebody signs in, who needn't be the one that was typing. */
export function dropDraftsOfNobody(): void {
  for (const [id] of keptDrafts.all()) if (id.startsWith(`${nobody} `)) keptDrafts.remove(id)
}

/** Drafts from before a sign-in go after an hour: the next user may be somebody else. */
export function dropOldDrafts(): void {
  for (const [id, { time }] of keptDrafts.all()) {
    const age = id.startsWith(`${nobody} `) ? hour : keptFor
    if (isOlderThan(age, time)) keptDrafts.remove(id)
  }
  void import('./files')
    .then(({ dropOldFiles }) =>
      dropOldFiles(Date.now() - keptFor, JSON.stringify(keptDrafts.all())),
    )
    .catch(() => {})
}
