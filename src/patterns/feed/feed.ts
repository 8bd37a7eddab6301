import { sameId, type Id } from '@/core/store/entities'
import { emptyList, type Paged } from '../lists/paged'

/** A tab of a feed with its list, as the module's store keeps it. */
export interface FeedCategory<Item> {
  id: Id
  title: string
  /** It has new items. */
  new?: boolean
  list: Paged<Item>
}

/** A feed begins with the category "all", whose answer lists the others. */
export function newFeed<Item>(): FeedCategory<Item>[] {
  return [{ id: 0, title: '', list: emptyList() }]
}

/** The feed with the categories that the portal lists. Answers for a single category may list none. */
export function withCategories<Item>(
  feed: FeedCategory<Item>[],
  listed: readonly { id: Id; title: string }[] | null | undefined,
): FeedCategory<Item>[] {
  if (!listed?.length) return feed
  const categories = [{ id: 0, title: '' }, ...listed.map(({ id, title }) => ({ id, title }))]
  const isSame =
    categories.length === feed.length &&
    categories.every(({ id, title }, i) => sameId(id, feed[i]!.id) && title === feed[i]!.title)
  return isSame ? feed : withKnownLists(feed, categories)
}

/** The listed categories, with the lists that are loaded already. */
export const withKnownLists = <Item, Category extends { id: Id }>(
  feed: readonly FeedCategory<Item>[],
  listed: readonly Category[],
) =>
  listed.map((category) => ({
    ...category,
    list: feed.find(({ id }) => sameId(id, category.id))?.list ?? emptyList<Item>(),
  }))

/** Another order or filter: each list is loaded again when it is next shown. */
export function emptyFeed<Item>(feed: FeedCategory<Item>[]): void {
  for (const category of feed) category.list = emptyList()
}
