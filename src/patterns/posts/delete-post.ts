import { currentPage, isStaying } from '@/core/router/current'
import { goBack } from '@/core/router/go-back'
import type { Id } from '@/core/store/entities'
import type { OptimisticRecords } from '@/core/store/optimistic'
import { showUndoToast } from '@/core/windows/toast'
import { deletions } from '../lists/paged'

interface Deletion<T extends object> {
  /** The record's entity table. */
  table: Pick<OptimisticRecords<T>, 'change'>
  id: Id
  /** Addresses of the record's own page and of the feed. */
  page: string
  feed: string
  message: string
  undoText: string
  /** Time for "undo", in milliseconds. */
  duration?: number
  /** Deletes it on the portal, through `sendQuery('set', …, { isDurable: true })`. */
  send: () => Promise<unknown>
}

/**
 * Marks a record as `isDeleted` and offers "undo". Its card shows nothing then, its own page that it is
 * deleted (`QvEmptyScreenTemplate`). The portal is told when the time for "undo" is over; a refusal brings
 * the record back. If its own page is still open then, the feed opens.
 */
export async function deleteWithUndo<T extends { isDeleted: boolean }>({
  table,
  id,
  page,
  feed,
  send,
  ...toast
}: Deletion<T>): Promise<void> {
  let isFinal = false
  const isAccepted = await table.change(
    id,
    { isDeleted: true } as Partial<T>,
    async () => {
      isFinal = (await showUndoToast(toast)) === 'gone'
      if (isFinal) await send()
      return isFinal
    },
    (isDeleted) => ({ isDeleted }) as Partial<T>,
  )
  if (!isAccepted || !isFinal) return
  deletions.value += 1
  if (currentPage().path === page && (await isStaying())) goBack(feed)
}
