import { withNames } from '@/core/drafts/content'
import { draftNow, dropDraft, isDraftOpen } from '@/core/drafts/drafts'
import { plainText } from '@/core/html/text'
import type { Id } from '@/core/store/entities'
import { sendOnce } from './send-once'

/**
 * What a list holds that wasn't there `before`. Where something was deleted meanwhile, an older record has
 * moved up from the next page: only what stands above a known one is new then.
 */
function cameSince<Item extends { id: Id }>(items: readonly Item[], before: readonly string[]) {
  const ids = items.map(({ id }) => String(id))
  const lastKnown = ids.map((id) => before.includes(id)).lastIndexOf(true)
  const mayHaveMovedUp = lastKnown >= 0 && before.some((id) => !ids.includes(id))
  const end = mayHaveMovedUp ? lastKnown : items.length
  return items.filter((_, i) => i < end && !before.includes(ids[i]!))
}

/**
 * `sendOnce` for whatever gets a place of its own in a list: a post, a comment, a report. It has arrived
 * when one is there that wasn't before and `isIt`.
 */
export function addOnce<Item extends { id: Id }, Answer = Item>(
  name: string,
  {
    cached,
    newest,
    isIt,
    ...sent
  }: {
    content: unknown
    write: () => Promise<Answer | null | undefined>
    /** The beginning of the list, where it is on the screen anyway. */
    cached?: readonly Item[]
    /** The same, as the portal has it now. */
    newest: () => Promise<readonly Item[]>
    isIt: (one: Item) => boolean
  },
): Promise<Answer | Item> {
  return sendOnce<Answer | Item, string[] | null>(name, {
    ...sent,
    // A list that fails holds up nothing: then nobody can tell, and it may be sent again.
    before: async () => {
      const all = cached ?? (await newest().catch(() => undefined))
      return all?.map(({ id }) => String(id)) ?? null
    },
    find: async (before) => (before ? cameSince(await newest(), before).find(isIt) : undefined),
  })
}

/**
 * The app may have ended before it heard that the portal has taken what was sent as `name`: once a list
 * brings it, its draft of the same name isn't offered any more.
 */
export function dropArrived<Item extends { id: Id }, Draft>(
  name: string,
  items: readonly Item[],
  isIt: (one: Item, draft: Draft) => boolean,
): void {
  // Its words may be sent once more from there: then they are looked for.
  if (isDraftOpen(name)) return
  const sent = draftNow(`sent/${name}`) as { before: string[] | null } | undefined
  const draft = draftNow(name) as Draft | undefined
  const wasListed = items.map(({ id }) => sent?.before?.includes(String(id)) === true)
  // The newest come first: only what stands above a known one has come since.
  const isNew = (_: Item, i: number) => !wasListed[i] && i < wasListed.lastIndexOf(true)
  if (!draft || !items.filter(isNew).some((one) => isIt(one, draft))) return
  dropDraft(`sent/${name}`)
  dropDraft(name)
}

/** Whether two texts, plain or HTML, say the same, however the portal has written them down. */
export function hasSameWords(one?: string | null, other?: string | null): boolean {
  const wordsOf = (text: string) => withNames(plainText(text)).replaceAll(/\s+/g, ' ').trim()
  return wordsOf(one ?? '') === wordsOf(other ?? '')
}

interface Content {
  text?: string | null
  files?: readonly { id: Id }[] | null
}

/** The same for a message or comment with its files, in whatever order the portal lists them. */
export function hasSameContent(one: Content, other: Content): boolean {
  const filesOf = ({ files }: Content) =>
    (files ?? [])
      .map(({ id }) => String(id))
      .sort()
      .join()
  return hasSameWords(one.text, other.text) && filesOf(one) === filesOf(other)
}
