import { saveDrafts } from '@/core/drafts/drafts'
import { forgetFile, hasFile, keepFile, keepRefusal } from '@/core/drafts/files'
import { acquireLock } from '@/core/lock'
import type { Id } from '@/core/store/entities'

/**
 * Keeps the files of a draft on the phone until they are uploaded, so a restart loses none. Windows of a
 * browser share them: a lock for each file lets one window upload it.
 */
export function keptUploads() {
  /** Keys of the kept files, by the ids of their uploads. */
  const keys = new Map<Id, Promise<number | undefined>>()
  /** Functions that release the locks, by the ids of the uploads. */
  const locks = new Map<Id, () => void>()

  function releaseLock(id: Id): void {
    locks.get(id)?.()
    locks.delete(id)
  }

  return {
    /** A file with a `key` is kept already. */
    keep(id: Id, draft: string, file: File, key?: number): void {
      keys.set(id, key ? Promise.resolve(key) : keepFile(draft, file))
    },
    has: (id: Id) => keys.has(id),

    /**
     * Waits until the file is kept and no other window uploads it. False: another window has uploaded it.
     */
    async acquireLock(id: Id): Promise<boolean> {
      const key = await keys.get(id)
      if (!key) return true
      locks.set(id, await acquireLock(`file/${key}`))
      return hasFile(key)
    },
    releaseLock,

    async refuse(id: Id, refusal: string): Promise<void> {
      const key = await keys.get(id)
      if (key) keepRefusal(key, refusal)
    },

    /** The file is uploaded or was removed. */
    async forget(id: Id): Promise<void> {
      const key = await keys.get(id)
      keys.delete(id)
      // Save the form with the record of the file first: the app may end before the file is deleted.
      saveDrafts()
      if (key) await forgetFile(key)
      releaseLock(id)
    },
  }
}
