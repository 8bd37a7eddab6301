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

/**
 * What is new stands on top of a list or at its end, as the portal likes. Each of these ends begins with
 * what is outermost.
 */
export type Ends<Item> = readonly (readonly Item[])[]

/** Those that the first page holds. */
export function endsOn<Item>({ items, pagination }: ListPage<Item>): Ends<Item> {
  const rows = toArray(items)
  return (pagination?.totalPages ?? 1) > 1 ? [rows] : [rows, [...rows].reverse()]
}

/** When a row was written, as its list names that. */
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

/** Rows may tell by their dates that what is new comes on top: then nobody has to look at the end. */
export function isNewestFirst(rows: readonly Dated[]): boolean {
  const dates = rows.map(writtenAt)
  return dates[0]! > dates.at(-1)! && dates.every((date, i) => i === 0 || date <= dates[i - 1]!)
}

/** Those of the whole list. */
export async function endsOf<Item extends object>(
  list: (page: number) => Promise<ListPage<Item>>,
): Promise<Ends<Item>> {
  const first = await list(1)
  const pages = first.pagination?.totalPages ?? 1
  if (pages <= 1 || isNewestFirst(toArray(first.items))) return endsOn(first)
  return [...endsOn(first), toArray((await list(pages)).items).reverse()]
}

/**
 * What has come to the ends of a list since they held those `before`. Only above a known one everything is
 * new: where something was deleted meanwhile, an older one has moved up from the next page.
 */
export function findNew<Item extends { id: Id }>(
  ends: Ends<Item>,
  before: readonly Id[],
  isIt: (one: Item) => boolean,
): Item | undefined {
  const known = new Set(before.map(String))
  const cameTo = (end: readonly Item[]) => {
    const isKnown = end.map(({ id }) => known.has(String(id)))
    const last = isKnown.includes(true) ? isKnown.lastIndexOf(true) : end.length
    return end.filter((_, i) => i < last && !isKnown[i])
  }
  return ends.flatMap(cameTo).find(isIt)
}

/** So many pages are looked through where what is new may stand on any. */
const mostPages = 10
const day = 24 * 60 * 60

/**
 * What was sent at `since` or later, and came to the list after it held those `before`. A portal may have an
 * order of its own, the most liked or the pinned first: between the ends only its date tells what is new.
 */
export async function findSent<Item extends Row>(
  list: (page: number) => Promise<ListPage<Item>>,
  before: readonly Id[],
  isIt: (one: Item) => boolean,
  since: number,
): Promise<Item | undefined> {
  const first = await list(1)
  const ends = await endsOf(async (page) => (page === 1 ? first : list(page)))
  const found = findNew(ends, before, isIt)
  const rows = toArray(first.items)
  const isInOrder = isNewestFirst(rows) || isNewestFirst([...rows].reverse())
  if (found || isInOrder || !rows.some(writtenAt)) return found
  const inner = Math.min((first.pagination?.totalPages ?? 1) - 2, mostPages)
  const pages = await Promise.all(Array.from({ length: Math.max(0, inner) }, (_, i) => list(i + 2)))
  const known = new Set(before.map(String))
  // The clocks of phone and portal may differ.
  const isNew = (one: Item) => !known.has(String(one.id)) && writtenAt(one) > since / 1000 - day
  return pages.flatMap(({ items }) => toArray(items)).find((one) => isNew(one) && isIt(one))
}

/**
 * `checkSaved` for whatever gets a place of its own in a list: a post, a comment, a report. It has arrived
 * when one is there that wasn't before and `isIt`.
 */
export function checkSavedInList<Item extends Row, Answer>({
  cached,
  list,
  isIt,
  answer,
  ...lookup
}: {
  /** All of the list, where it is on the screen anyway. */
  cached?: readonly Item[]
  /** A page of it, as the portal has it now. */
  list: (page: number) => Promise<ListPage<Item>>
  isIt: (one: Item) => boolean
  /** What the portal would have answered. */
  answer: (one: Item) => Answer | Promise<Answer>
} & Pick<SavedCheck<Answer, never>, 'record' | 'name'>): IfUnanswered<Answer> {
  return checkSaved<Answer, string[] | null>(
    async (before, since) => {
      const found = before && (await findSent(list, before, isIt, since))
      return found ? answer(found) : undefined
    },
    {
      ...lookup,
      // A list that fails holds up nothing: then nobody can tell, and it may be sent again.
      before: async () => {
        const all = cached ?? (await endsOf(list).catch(() => undefined))?.flat()
        return all?.map(({ id }) => String(id)) ?? null
      },
    },
  )
}

/**
 * The app may have ended before it heard that the portal has taken what was sent as `name`: once it stands in
 * the list in which it is looked for, its draft of the same name isn't offered any more.
 */
export async function dropArrived<Item extends Row, Draft>(
  name: string,
  list: (page: number) => Promise<ListPage<Item>>,
  isIt: (one: Item, draft: Draft) => boolean,
): Promise<void> {
  const { before, since = 0 } = unansweredWrite(name) ?? {}
  const draft = draftNow(name) as Draft | undefined
  if (!draft || !before) return
  const isDraft = (one: Item) => isIt(one, draft)
  const found = await findSent(list, before as string[], isDraft, since).catch(() => undefined)
  // Its words may be sent once more from there: then they are looked for.
  if (!found || isDraftOpen(name)) return
  dropUnanswered(name)
  dropDraft(name)
}
