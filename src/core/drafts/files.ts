import { earliestTime } from '@/core/elapsed'
import { accountKey } from '@/core/session/account-key'
import { databaseTable } from '@/core/store/database'
import { localTable } from '@/core/store/local-table'

/** Chosen files that aren't uploaded yet, by the time when they were chosen. */
const transaction = databaseTable('drafts', 'files', (database) =>
  database.createObjectStore('files').createIndex('draft', 'draft'),
)

/** Keys of files that are still to be deleted from the database: the app may end before. */
const forgotten = localTable<true>('forgotten-files')

/** Why the portal has refused a file, by its key: shown until the user removes the file. */
const refusals = localTable<string>('refused-files')
export const keepRefusal = (key: number, refusal: string) => refusals.put(String(key), refusal)
export const fileRefusal = (key: number) => refusals.get(String(key))

interface Entry extends Pick<File, 'name' | 'type' | 'lastModified'> {
  key: number
  /** The owner and the draft's name. */
  draft: string
  content: File | ArrayBuffer
}

/** Safari's private windows store only bytes, no files. The bytes of larger files would fill the memory. */
const maxBytes = 20 * 1024 * 1024

const idOf = (draft: string) => `${accountKey()} ${draft}`

/** Returns the key for `forgetFile`; nothing if the phone has no room. */
export async function keepFile(draft: string, file: File): Promise<number | undefined> {
  const key = Date.now() + Math.random()
  const { name, type, lastModified, size } = file
  const entry = { key, draft: idOf(draft), name, type, lastModified }
  try {
    const content = size > maxBytes ? file : await file.arrayBuffer()
    await transaction('readwrite', (store) => store.add({ ...entry, content } satisfies Entry, key))
    return key
  } catch {
    return undefined
  }
}

/** Rejects if the database doesn't answer: there may be files all the same. */
export async function findFiles(draft: string): Promise<{ key: number; file: File }[]> {
  const kept = await transaction<Entry[]>('readonly', (store) =>
    store.index('draft').getAll(idOf(draft)),
  )
  return kept
    .filter(({ key }) => !forgotten.get(String(key)))
    .map(({ key, content, name, ...rest }) => ({ key, file: new File([content], name, rest) }))
}
export const keptFiles = (draft: string) => findFiles(draft).catch(() => [])

/** False if another window has uploaded it. */
export async function hasFile(key: number): Promise<boolean> {
  return transaction('readonly', (store) => store.count(key)).then(Boolean, () => true)
}

/** The drafts with files whose names begin with `begin`. */
export async function draftsWithFiles(begin: string): Promise<string[]> {
  const first = idOf(begin)
  const kept = await transaction<Entry[]>('readonly', (store) =>
    store.index('draft').getAll(IDBKeyRange.bound(first, `${first}\uFFFF`)),
  ).catch(() => [])
  return [...new Set(kept.map(({ draft }) => draft.slice(idOf('').length)))]
}

export async function forgetFile(key: number): Promise<void> {
  forgotten.put(String(key), true)
  refusals.remove(String(key))
  await transaction('readwrite', (store) => store.delete(key)).then(
    () => forgotten.remove(String(key)),
    () => {},
  )
}

export async function forgetFilesOf(begin: string): Promise<void> {
  const kept = await Promise.all((await draftsWithFiles(begin)).map(keptFiles))
  for (const { key } of kept.flat()) void forgetFile(key)
}

/** Stands in a text for a pasted picture that isn't uploaded yet, and is the name of the draft with its file. */
export const pictureMark = (id: string) => `#picture-${id}`

/** Deletes files that were chosen before this moment, and pasted pictures that no text names any more. */
export async function dropOldFiles(moment: number, texts: string): Promise<void> {
  for (const [key] of forgotten.all()) void forgetFile(Number(key))
  for (const [key] of refusals.all()) if (Number(key) < moment) refusals.remove(key)
  await transaction('readwrite', (store) =>
    store.delete(IDBKeyRange.bound(earliestTime, moment)),
  ).catch(() => {})
  const hourAgo = Date.now() - 60 * 60_000
  for (const draft of await draftsWithFiles(pictureMark(''))) {
    if (texts.includes(draft)) continue
    // A picture that was just pasted may not be in its draft yet.
    for (const { key } of await keptFiles(draft)) if (key < hourAgo) void forgetFile(key)
  }
}
