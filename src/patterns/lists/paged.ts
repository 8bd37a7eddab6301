import { toRaw } from 'vue'
import { elapsedSince } from '@/core/elapsed'
import { toArray } from '@/core/portal/answer'
import type { Id } from '@/core/store/entities'
import { itemKey, type ListItem } from '@/ui/lists/list-item'

export { itemKey, type ListItem }

/** A list that comes page by page, as a store keeps it: the next visit shows it at once. */
export interface Paged<Item> {
  items: Item[]
  /** The last page that came; 0 before the first. */
  page: number
  hasMore: boolean
}

/** One page of it. Portals tell the end in several ways; see `hasMoreAfter`. */
export interface Page<Item> {
  items: Item[]
  hasMore: boolean
}

export function emptyList<Item>(): Paged<Item> {
  return { items: [], page: 0, hasMore: true }
}

/** What most of the portal's lists carry. */
export interface Pagination {
  currentPage: number
  totalPages: number
  totalRecords?: number
  recordsPerPage?: number
}

/** A page as most of the portal's calls answer it. */
export interface SentPage<Item> {
  items: Item[]
  pagination: Pagination
  /** Of a feed, whose tabs they are. */
  categories?: { id: Id; title: string }[]
}

export function hasMoreAfter(pagination: Pagination | null | undefined): boolean {
  return pagination ? pagination.currentPage < pagination.totalPages : false
}

/** Puts the records of a page into their table and tells their ids; no list says that there are none. */
export function putPage<Item extends { id: Id }>(
  put: (items: readonly Item[]) => void,
  answer: { items?: readonly Item[] | null; pagination?: Pagination | null } | null,
): Page<Id> {
  const items = toArray(answer?.items)
  put(items)
  return { items: items.map(({ id }) => id), hasMore: hasMoreAfter(answer?.pagination) }
}

/** The beginning of a list, to be kept on the phone, with whatever else of it `isNeeded`. */
export const shortened = <Item extends ListItem>(
  { items, page, hasMore }: Paged<Item>,
  isNeeded: (key: string) => boolean = () => false,
): Paged<Item> => ({
  items: items.filter((item, place) => place < 50 || isNeeded(itemKey(item))),
  page: Math.min(page, 1),
  hasMore: hasMore || page > 1,
})

const readAt = new WeakMap<object, number>()
export const markRead = (list: object) => void readAt.set(toRaw(list), Date.now())
/** What was done just now may have changed it: whoever comes back gets it anew, however soon. */
export const markStale = (list: object) => void readAt.delete(toRaw(list))
/** How long ago its first page came, in milliseconds. */
export const ageOf = (list: object) => elapsedSince(readAt.get(toRaw(list)) ?? 0)

/** A row without an id can't be opened, nor told from the others. */
const isRecord = (item: ListItem | null | undefined) =>
  ((typeof item === 'object' ? item?.id : item) ?? null) !== null

/** Rows of people, by the ids of the people; a row of nobody is left out. */
export function rowsOfPeople<Row extends { user: { id: Id } }>(
  rows: readonly Row[] | null | undefined,
): (Row & { id: Id })[] {
  return toArray(rows).flatMap((row) => (row.user?.id ? { ...row, id: row.user.id } : []))
}

/**
 * The first page replaces the list, later ones follow it. A record that moved to a later page while
 * the list was read stands once.
 */
export function addPage<Item extends ListItem>(
  list: Paged<Item>,
  page: number,
  { items, hasMore }: Page<Item>,
): void {
  const isFirst = page === 1
  const listed = new Set(isFirst ? [] : list.items.map((item) => itemKey(item)))
  const fresh = items.filter((item) => {
    const key = isRecord(item) ? itemKey(item) : undefined
    if (key === undefined || listed.has(key)) return false
    listed.add(key)
    return true
  })
  list.items = isFirst ? fresh : [...list.items, ...fresh]
  list.page = page
  list.hasMore = hasMore
  if (isFirst) markRead(list)
}

/** The first pages anew; what was read after them stays below, where the two meet. */
export function withKnownRest<Item extends ListItem>(
  fresh: Paged<Item>,
  former: Paged<Item>,
): Paged<Item> {
  if (!fresh.hasMore || fresh.page >= former.page) return fresh
  const places = new Map(former.items.map((item, i) => [itemKey(item), i]))
  const keys = fresh.items.map((item) => itemKey(item))
  const last = keys.filter((key) => places.has(key)).at(-1)
  if (last === undefined) return fresh
  const isFresh = new Set(keys)
  const rest = former.items
    .slice(places.get(last)! + 1)
    .filter((item) => !isFresh.has(itemKey(item)))
  const items = [...fresh.items, ...rest]
  const { page, hasMore } = former
  // Rows that have moved may leave a gap: its page is asked for once more. The last page may be short.
  const read = Math.floor((items.length * fresh.page) / fresh.items.length)
  return { items, page: hasMore ? Math.min(page, read) : page, hasMore }
}
