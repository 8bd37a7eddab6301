import { saveDrafts } from '@/core/drafts/drafts'
import { forgetFile, hasFile, keepFile, keepRefusal } from '@/core/drafts/files'
import { acquireLock } from '@/core/lock'
import type { Id } from '@/core/store/entities'

/**
 * Files on their way as the phone keeps them, by the ids of their uploads: the app may end before they
 * have arrived, and windows of the browser share them.
 */
export function keptUploads() {
  /** Only those of a draft have one. */
  const keys = new Map<Id, Promise<number | undefined>>()
  /** Ends this window's turn to send a file. */
  const turns = new Map<Id, () => void>()

  function endTurn(id: Id): void {
    turns.get(id)?.()
    turns.delete(id)
  }

  return {
    /** With a `key` the phone has it already. */
    keep(id: Id, draft: string, file: File, key?: number): void {
      keys.set(id, key ? Promise.resolve(key) : keepFile(draft, file))
    },
    has: (id: Id) => keys.has(id),

    /** The phone has it by then. False when another window has sent it. */
    async acquireLock(id: Id): Promise<boolean> {
      const key = await keys.get(id)
      if (!key) return true
      turns.set(id, await acquireLock(`file/${key}`))
      return hasFile(key)
    },
    endTurn,

    async refuse(id: Id, refusal: string): Promise<void> {
      const key = await keys.get(id)
      if (key) keepRefusal(key, refusal)
    },

    /** It has arrived, or was removed. */
    async forget(id: Id): Promise<void> {
      const key = await keys.get(id)
      keys.delete(id)
      // The form has its record first, or the app could end with neither.
      saveDrafts()
      if (key) await forgetFile(key)
      endTurn(id)
    },
  }
}
