import { plainText } from '@/core/html/text'
import type { Id } from '@/core/store/entities'
import { sendOnce } from './send-once'

/**
 * `sendOnce` for whatever gets a place of its own in a list: a post, a comment, a report. It has arrived
 * when one is there that wasn't before and `isIt`.
 */
export function addOnce<Item extends { id: Id }, Answer = Item>(
  name: string,
  {
    known,
    newest,
    isIt,
    ...sent
  }: {
    content: unknown
    write: () => Promise<Answer>
    /** The beginning of the list, where it is on the screen anyway. */
    known?: readonly Item[]
    /** The same, as the portal has it now. */
    newest: () => Promise<readonly Item[]>
    isIt: (one: Item) => boolean
  },
): Promise<Answer | Item> {
  return sendOnce<Answer | Item, string[] | null>(name, {
    ...sent,
    // A list that fails holds up nothing: then nobody can tell, and it may be sent again.
    before: async () => {
      const all = known ?? (await newest().catch(() => undefined))
      return all?.map(({ id }) => String(id)) ?? null
    },
    find: async (before) =>
      before
        ? (await newest()).find((one) => !before.includes(String(one.id)) && isIt(one))
        : undefined,
  })
}

/** Whether two texts, plain or HTML, say the same, however the portal has written them down. */
export function hasSameWords(one = '', other = ''): boolean {
  const wordsOf = (text: string) => plainText(text).replaceAll(/\s+/g, ' ').trim()
  return wordsOf(one) === wordsOf(other)
}
