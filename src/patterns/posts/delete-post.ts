import { currentPage, openAddress } from '@/core/router/current'
import { goBack } from '@/core/router/go-back'
import type { Id } from '@/core/store/entities'
import type { OptimisticRecords } from '@/core/store/optimistic'
import { showUndoToast } from '@/core/windows/toast'

interface Deletion<T extends object> {
  /** The entity table in which the post lives. */
  table: Pick<OptimisticRecords<T>, 'change'>
  id: Id
  /** Addresses of the post's own page and of the one with all posts. */
  page: string
  feed: string
  message: string
  undoText: string
  /** How long it can be taken back, in milliseconds. */
  duration?: number
  /** Deletes it on the portal, through `sendQuery('set', …, { isDurable: true })`. */
  send: () => Promise<unknown>
}

/**
 * A post goes from the screen at once and can be taken back for a while; only then the portal hears
 * of it, and a refusal brings it back. Screens show no post that `isDeleted`. Whoever still reads its
 * page when it is too late for that is led back to the feed.
 */
export async function deleteWithUndo<T extends { isDeleted: boolean }>({
  table,
  id,
  page,
  feed,
  send,
  ...toast
}: Deletion<T>): Promise<void> {
  let isMeant = false
  const stands = await table.change(
    id,
    { isDeleted: true } as Partial<T>,
    async () => {
      isMeant = (await showUndoToast(toast)) === 'gone'
      if (isMeant) await send()
      return isMeant
    },
    (isDeleted) => ({ isDeleted }) as Partial<T>,
  )
  if (stands && isMeant && currentPage().path === page)
    goBack(() => openAddress(feed, { replace: true }))
}
