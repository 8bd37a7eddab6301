import { sameId, type Id } from '@/core/store/entities'
import { emptyList, type Paged } from '../lists/paged'

/** One tab of a feed with its own list, as the module's store keeps it. */
export interface FeedCategory<Item> {
  id: Id
  title: string
  /** Something new waits in it. */
  new?: boolean
  list: Paged<Item>
}

/** A feed starts with the category that holds all; the portal tells the others with its answer. */
export function newFeed<Item>(): FeedCategory<Item>[] {
  return [{ id: 0, title: '', list: emptyList() }]
}

/**
 * The feed with the portal's categories, once they have changed by name or number. Their lists are
 * loaded anew, but for the one whose answer has just come. An answer may lack them, that of a single
 * category also by an empty list: those that are known stay, and one that only the address names waits
 * until the list of all has told them.
 */
export function withCategories<Item>(
  feed: FeedCategory<Item>[],
  listed: readonly { id: Id; title: string }[] | null | undefined,
  loaded: Id,
): FeedCategory<Item>[] {
  const areTold = listed && (listed.length > 0 || sameId(loaded, 0))
  if (!areTold && String(feed[0]?.id) === '0') return feed
  const wanted = [{ id: 0, title: '' }, ...(listed ?? [])]
  const isSame =
    wanted.length === feed.length &&
    String(feed[0]?.id) === '0' &&
    wanted.every(({ title }, i) => title === feed[i]!.title)
  if (isSame) return feed
  const loadedCategory = feed.find(({ id }) => id === loaded)
  return wanted.map(({ id, title }) =>
    // Its id stays as it was asked for, and with it what is drawn of it.
    loadedCategory && sameId(id, loaded)
      ? { id: loadedCategory.id, title, list: loadedCategory.list }
      : { id, title, list: emptyList() },
  )
}

/** Tabs as the portal names them now: what is loaded of those that were known already stays. */
export const withKnownLists = <Item, Category extends { id: Id }>(
  feed: readonly FeedCategory<Item>[],
  listed: readonly Category[],
) =>
  listed.map((category) => ({
    ...category,
    list: feed.find(({ id }) => sameId(id, category.id))?.list ?? emptyList<Item>(),
  }))

/** Another order or filter: every list is loaded for anew when it is next looked at. */
export function emptyFeed<Item>(feed: FeedCategory<Item>[]): void {
  for (const category of feed) category.list = emptyList()
}
