import { ref, toRaw } from 'vue'
import { elapsedSince } from '@/core/elapsed'
import { toArray } from '@/core/portal/answer'
import type { Id } from '@/core/store/entities'
import { itemKey, type ListItem } from '@/ui/lists/list-item'

export { itemKey, type ListItem }

/** A list that is loaded page by page. A store keeps it, so that the next visit shows it at once. */
export interface Paged<Item> {
  items: Item[]
  /** The last loaded page; 0 before the first. */
  page: number
  hasMore: boolean
}

/** One page of a list. `hasMoreAfter` reads `hasMore` from most answers. */
export interface Page<Item> {
  items: Item[]
  hasMore: boolean
}

export function emptyList<Item>(): Paged<Item> {
  return { items: [], page: 0, hasMore: true }
}

/** Part of most answers with a list. */
export interface Pagination {
  currentPage: number
  totalPages: number
  totalRecords?: number
  recordsPerPage?: number
}

/** The answer of most endpoints with a list. */
export interface SentPage<Item> {
  items: Item[]
  pagination: Pagination
  /** The tabs of a feed. */
  categories?: { id: Id; title: string }[]
}

export function hasMoreAfter(pagination: Pagination | null | undefined): boolean {
  return pagination ? pagination.currentPage < pagination.totalPages : false
}

/** Puts the records of an answer into their table and returns the page with their ids. */
export function putPage<Item extends { id: Id }>(
  put: (items: readonly Item[]) => void,
  answer: { items?: readonly Item[] | null; pagination?: Pagination | null } | null,
): Page<Id> {
  const items = toArray(answer?.items)
  put(items)
  return { items: items.map(({ id }) => id), hasMore: hasMoreAfter(answer?.pagination) }
}

/** The first 50 items of a list, to be stored on the phone, and those further down that `isNeeded`. */
export const shortened = <Item extends ListItem>(
  { items, page, hasMore }: Paged<Item>,
  isNeeded: (key: string) => boolean = () => false,
): Paged<Item> => ({
  items: items.filter((item, index) => index < 50 || isNeeded(itemKey(item))),
  page: Math.min(page, 1),
  hasMore: hasMore || page > 1,
})

const loadedAt = new WeakMap<object, number>()
export const markLoaded = (list: object) => void loadedAt.set(toRaw(list), Date.now())
/** The next visit reloads the list, however soon: something has changed it. */
export const markStale = (list: object) => void loadedAt.delete(toRaw(list))
/** Time since its first page was loaded, in milliseconds. */
export const ageOf = (list: object) => elapsedSince(loadedAt.get(toRaw(list)) ?? 0)

/** Counts the items that the user has deleted: the lists on the screen are reloaded then. */
export const deletions = ref(0)

/** An item without an id can't be opened or told from the others. */
const hasId = (item: ListItem | null | undefined) =>
  ((typeof item === 'object' ? item?.id : item) ?? null) !== null

/** Gives rows of people the ids of the people. Rows without a person are left out. */
export function rowsOfPeople<Row extends { user: { id: Id } }>(
  rows: readonly Row[] | null | undefined,
): (Row & { id: Id })[] {
  return toArray(rows).flatMap((row) => (row.user?.id ? { ...row, id: row.user.id } : []))
}

/**
 * The first page replaces the list, later ones are added. Items that the list has already are skipped: they
 * moved to a later page meanwhile.
 */
export function addPage<Item extends ListItem>(
  list: Paged<Item>,
  page: number,
  { items, hasMore }: Page<Item>,
): void {
  const isFirst = page === 1
  const listed = new Set(isFirst ? [] : list.items.map((item) => itemKey(item)))
  const newItems = items.filter((item) => {
    const key = hasId(item) ? itemKey(item) : undefined
    if (key === undefined || listed.has(key)) return false
    listed.add(key)
    return true
  })
  list.items = isFirst ? newItems : [...list.items, ...newItems]
  list.page = page
  list.hasMore = hasMore
  if (isFirst) markLoaded(list)
}

/** The reloaded first pages, followed by the known items behind the last one that both lists have. */
export function withKnownRest<Item extends ListItem>(
  fresh: Paged<Item>,
  known: Paged<Item>,
): Paged<Item> {
  if (!fresh.hasMore || fresh.page >= known.page) return fresh
  const places = new Map(known.items.map((item, i) => [itemKey(item), i]))
  const keys = fresh.items.map((item) => itemKey(item))
  const last = keys.filter((key) => places.has(key)).at(-1)
  if (last === undefined) return fresh
  const isFresh = new Set(keys)
  const rest = known.items
    .slice(places.get(last)! + 1)
    .filter((item) => !isFresh.has(itemKey(item)))
  const items = [...fresh.items, ...rest]
  const { page, hasMore } = known
  // Items that have moved may leave a gap: load its page again. The last page may be short.
  const loadedPages = Math.floor((items.length * fresh.page) / fresh.items.length)
  return { items, page: hasMore ? Math.min(page, loadedPages) : page, hasMore }
}
