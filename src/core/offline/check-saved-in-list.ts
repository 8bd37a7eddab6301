import { draftNow, dropDraft, isDraftOpen } from '@/core/drafts/drafts'
import { toArray } from '@/core/portal/answer'
import type { IfUnanswered } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { secondsOf, type TimeValue } from '@/core/texts'
import { checkSaved, type SavedCheck } from './if-unanswered'
import { dropUnanswered, unansweredWrite } from './unanswered'

/** A page of a list; without `pagination` it is all of it. */
interface ListPage<Item> {
  items?: readonly Item[] | null
  pagination?: { totalPages: number } | null
}

/** The top of a list and its end, each from the outside in: portals add new items at either. */
export type Ends<Item> = readonly (readonly Item[])[]

/** The ends that are on the first page. */
export function endsOn<Item>({ items, pagination }: ListPage<Item>): Ends<Item> {
  const rows = toArray(items)
  return (pagination?.totalPages ?? 1) > 1 ? [rows] : [rows, [...rows].reverse()]
}

/** The date of a row has one of these names. */
interface Dated {
  publicationDate?: TimeValue
  publishedDate?: TimeValue
  created?: TimeValue
}
interface Row extends Dated {
  id: Id
}
const writtenAt = ({ publicationDate, publishedDate, created }: Dated) =>
  secondsOf(publicationDate ?? publishedDate ?? created)

/** Whether the dates show that new items come on top: then the end needn't be read. */
export function isNewestFirst(rows: readonly Dated[]): boolean {
  const dates = rows.map(writtenAt)
  return dates[0]! > dates.at(-1)! && dates.every((date, i) => i === 0 || date <= dates[i - 1]!)
}

/** Both ends of the whole list. */
export async function endsOf<Item extends object>(
  list: (page: number) => Promise<ListPage<Item>>,
): Promise<Ends<Item>> {
  const first = await list(1)
  const pages = first.pagination?.totalPages ?? 1
  if (pages <= 1 || isNewestFirst(toArray(first.items))) return endsOn(first)
  return [...endsOn(first), toArray((await list(pages)).items).reverse()]
}

/**
 * Finds a new item. Unknown items behind the last known one are old: they moved up from the next page after a
 * deletion.
 */
export function findNew<Item extends { id: Id }>(
  ends: Ends<Item>,
  before: readonly Id[],
  isSame: (item: Item) => boolean,
): Item | undefined {
  const known = new Set(before.map(String))
  const newItems = (end: readonly Item[]) => {
    const isKnown = end.map(({ id }) => known.has(String(id)))
    const last = isKnown.includes(true) ? isKnown.lastIndexOf(true) : end.length
    return end.filter((_, i) => i < last && !isKnown[i])
  }
  return ends.flatMap(newItems).find(isSame)
}

/** How many pages between the ends are searched. */
const mostPages = 10
const day = 24 * 60 * 60

/**
 * Finds the item that was sent at `since`. Where the portal has an order of its own, as the most liked first, a
 * new item may stand between the ends, too: there only its date tells that it is new.
 */
export async function findSent<Item extends Row>(
  list: (page: number) => Promise<ListPage<Item>>,
  before: readonly Id[],
  isSame: (item: Item) => boolean,
  since: number,
): Promise<Item | undefined> {
  const first = await list(1)
  const ends = await endsOf(async (page) => (page === 1 ? first : list(page)))
  const found = findNew(ends, before, isSame)
  const rows = toArray(first.items)
  const isInOrder = isNewestFirst(rows) || isNewestFirst([...rows].reverse())
  if (found || isInOrder || !rows.some(writtenAt)) return found
  const inner = Math.min((first.pagination?.totalPages ?? 1) - 2, mostPages)
  const pages = await Promise.all(Array.from({ length: Math.max(0, inner) }, (_, i) => list(i + 2)))
  const known = new Set(before.map(String))
  // The clocks of phone and portal may differ.
  const isNew = (item: Item) => !known.has(String(item.id)) && writtenAt(item) > since / 1000 - day
  return pages.flatMap(({ items }) => toArray(items)).find((item) => isNew(item) && isSame(item))
}

/** `checkSaved` for a write that adds an item to a list: a post, a comment, a report. */
export function checkSavedInList<Item extends Row, Answer>({
  cached,
  list,
  isSame,
  answer,
  ...lookup
}: {
  /** The list as it is shown, if all of it is loaded. */
  cached?: readonly Item[]
  /** Reads a page from the portal. */
  list: (page: number) => Promise<ListPage<Item>>
  isSame: (item: Item) => boolean
  /** Gives the answer that got lost. */
  answer: (item: Item) => Answer | Promise<Answer>
} & Pick<SavedCheck<Answer, never>, 'record' | 'name'>): IfUnanswered<Answer> {
  return checkSaved<Answer, string[] | null>(
    async (before, since) => {
      const found = before && (await findSent(list, before, isSame, since))
      return found ? answer(found) : undefined
    },
    {
      ...lookup,
      // Without the list nothing can be found later, and the write may be sent again.
      before: async () => {
        const all = cached ?? (await endsOf(list).catch(() => undefined))?.flat()
        return all?.map(({ id }) => String(id)) ?? null
      },
    },
  )
}

/**
 * Deletes the draft `name` if its item is in the list already: the app may have ended before the portal's answer
 * came.
 */
export async function dropArrived<Item extends Row, Draft>(
  name: string,
  list: (page: number) => Promise<ListPage<Item>>,
  isSame: (one: Item, draft: Draft) => boolean,
): Promise<void> {
  const { before, since = 0 } = unansweredWrite(name) ?? {}
  const draft = draftNow(name) as Draft | undefined
  if (!draft || !before) return
  const isDraft = (item: Item) => isSame(item, draft)
  const found = await findSent(list, before as string[], isDraft, since).catch(() => undefined)
  // An open form checks by itself before it sends the draft.
  if (!found || isDraftOpen(name)) return
  dropUnanswered(name)
  dropDraft(name)
}
