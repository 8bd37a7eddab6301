import { sendQuery } from '@/core/offline/send-query'
import { useTestsStore } from '../store'
import { tests, type TestRecord } from '../test'

/** Keeps a test among the favourites, or takes it out. */
export function toggleFavorite({ id, favorite, links }: TestRecord): void {
  const [link] = links
  if (!link) return
  const wanted = { favorite: !favorite }
  void tests.change(id, wanted, () =>
    sendQuery('set', useTestsStore().activeFavoriteTest, { id, link: { ...link }, ...wanted }),
  )
}
