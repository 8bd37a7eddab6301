import { earliestTime } from '@/core/elapsed'
import { accountKey } from '@/core/session/account-key'
import { databaseTable } from '@/core/store/database'
import { localTable } from '@/core/store/local-table'

/** Photos and other files that somebody has chosen and the portal doesn't have yet, by the time of it. */
const step = databaseTable('drafts', 'files', (database) =>
  database.createObjectStore('files').createIndex('draft', 'draft'),
)

/** Forgotten, by their keys, until the database has heard of it: the app may end before. */
const forgotten = localTable<true>('forgotten-files')

/** Why the portal doesn't take a file, by its key: whoever has chosen it still has to see that. */
const refusals = localTable<string>('refused-files')
export const keepRefusal = (key: number, refusal: string) => refusals.put(String(key), refusal)
export const fileRefusal = (key: number) => refusals.get(String(key))

interface Entry extends Pick<File, 'name' | 'type' | 'lastModified'> {
  key: number
  /** Whose it is, and to which draft it belongs. */
  draft: string
  content: File | ArrayBuffer
}

/** Safari's private windows keep only bytes, no files. Those of a video would fill a phone's memory. */
const mostBytes = 20 * 1024 * 1024

const idOf = (draft: string) => `${accountKey()} ${draft}`

/** Gives the key by which it is forgotten; nothing where the phone has no room for it. */
export async function keepFile(draft: string, file: File): Promise<number | undefined> {
  const key = Date.now() + Math.random()
  const { name, type, lastModified, size } = file
  const entry = { key, draft: idOf(draft), name, type, lastModified }
  try {
    const content = size > mostBytes ? file : await file.arrayBuffer()
    await step('readwrite', (store) => store.add({ ...entry, content } satisfies Entry, key))
    return key
  } catch {
    return undefined
  }
}

/** Rejects where the phone doesn't tell: it may have them all the same. */
export async function findFiles(draft: string): Promise<{ key: number; file: File }[]> {
  const kept = await step<Entry[]>('readonly', (store) => store.index('draft').getAll(idOf(draft)))
  return kept
    .filter(({ key }) => !forgotten.get(String(key)))
    .map(({ key, content, name, ...rest }) => ({ key, file: new File([content], name, rest) }))
}
export const keptFiles = (draft: string) => findFiles(draft).catch(() => [])

/** Another window may have sent it. */
export async function hasFile(key: number): Promise<boolean> {
  return step('readonly', (store) => store.count(key)).then(Boolean, () => true)
}

/** The drafts that have such files, of those whose names begin so. */
export async function draftsWithFiles(begin: string): Promise<string[]> {
  const first = idOf(begin)
  const kept = await step<Entry[]>('readonly', (store) =>
    store.index('draft').getAll(IDBKeyRange.bound(first, `${first}\uFFFF`)),
  ).catch(() => [])
  return [...new Set(kept.map(({ draft }) => draft.slice(idOf('').length)))]
}

export async function forgetFile(key: number): Promise<void> {
  forgotten.put(String(key), true)
  refusals.remove(String(key))
  await step('readwrite', (store) => store.delete(key)).then(
    () => forgotten.remove(String(key)),
    () => {},
  )
}

/** What these drafts were for is done. */
export async function forgetFilesOf(begin: string): Promise<void> {
  const kept = await Promise.all((await draftsWithFiles(begin)).map(keptFiles))
  for (const { key } of kept.flat()) void forgetFile(key)
}

/** In place of a pasted picture that isn't on the portal yet: the text's draft has it, and its file by this name. */
export const pictureMark = (id: string) => `#picture-${id}`

/**
 * Nobody has come back to those that were chosen before this moment. A pasted picture goes as soon as no
 * text names it any more.
 */
export async function dropOldFiles(moment: number, texts: string): Promise<void> {
  for (const [key] of forgotten.all()) void forgetFile(Number(key))
  for (const [key] of refusals.all()) if (Number(key) < moment) refusals.remove(key)
  await step('readwrite', (store) => store.delete(IDBKeyRange.bound(earliestTime, moment))).catch(
    () => {},
  )
  const hourAgo = Date.now() - 60 * 60_000
  for (const draft of await draftsWithFiles(pictureMark(''))) {
    if (texts.includes(draft)) continue
    // One that was just pasted may not have got into its draft yet.
    for (const { key } of await keptFiles(draft)) if (key < hourAgo) void forgetFile(key)
  }
}
