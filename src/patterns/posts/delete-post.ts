import { currentPage, openAddress } from '@/core/router/current'
import { goBack } from '@/core/router/go-back'
import type { Id } from '@/core/store/entities'
import type { OptimisticRecords } from '@/core/store/optimistic'
import { showUndoToast } from '@/core/windows/toast'

interface Deletion<T extends object> {
  /** The entity table in which the post lives. */
  table: Pick<OptimisticRecords<T>, 'change'>
  id: Id
  message: string
  undoText: string
  /** How long it can be taken back, in milliseconds. */
  duration?: number
  /** Deletes it on the portal, through `sendQuery('set', …)`. */
  send: () => Promise<unknown>
}

/**
 * A post goes from the screen at once and can be taken back for a while; only then the portal hears
 * of it, and a refusal brings it back. True when the portal has deleted it: what waits for the
 * network stays away, but isn't done. Screens show no post that `isDeleted`.
 */
export async function deleteWithUndo<T extends { isDeleted: boolean }>({
  table,
  id,
  send,
  ...toast
}: Deletion<T>): Promise<boolean> {
  let isDone = false
  await table.change(
    id,
    { isDeleted: true } as Partial<T>,
    async () => {
      const isMeant = (await showUndoToast(toast)) === 'gone'
      if (isMeant) {
        await send()
        isDone = true
      }
      return isMeant
    },
    (isDeleted) => ({ isDeleted }) as Partial<T>,
  )
  return isDone
}

/** Away from the page of a post that is gone, unless the reader has left it already. */
export function leavePostPage(page: string, feed: string): void {
  if (currentPage().path === page) goBack(() => openAddress(feed, { replace: true }))
}
