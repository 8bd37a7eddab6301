import type { Id } from '@/core/store/entities'
import type { MessengerMessage } from './chat'

/** A few neighbouring messages, drawn together. */
export interface MessageBlock {
  /** The id of its first message. */
  key: Id
  messages: readonly MessengerMessage[]
  /** Its first message is the first of its day among those loaded. */
  startsDay: boolean
}

/** As many as a slow phone draws between two frames. */
const size = 3

/** Where the phone's day ends, a new one begins. */
export function isNewDay(message: MessengerMessage, before?: MessengerMessage): boolean {
  return (
    !before || new Date(message.created).toDateString() !== new Date(before.created).toDateString()
  )
}

/**
 * A long chat in blocks. Those in which nothing has changed stay the very same ones: older pages and new
 * messages cost nothing but themselves.
 */
export function intoBlocks(
  items: readonly MessengerMessage[],
  known: readonly MessageBlock[] = [],
): MessageBlock[] {
  const former = new Map(known.map((block) => [block.key, block]))
  const firstKnown = items.findIndex(({ id }) => former.has(id))
  /** Older messages fill their blocks towards the known ones. */
  const offset = firstKnown > 0 ? firstKnown % size : 0

  const starts: number[] = []
  items.forEach(({ id }, i) => {
    const isFull = i - (starts.at(-1) ?? -size) >= size
    if (i === 0 || former.has(id) || isFull || (offset > 0 && i === offset)) starts.push(i)
  })
  return starts.map((start, n) => {
    const messages = items.slice(start, starts[n + 1])
    const block = {
      key: messages[0]!.id,
      messages,
      startsDay: isNewDay(messages[0]!, items[start - 1]),
    }
    const same = former.get(block.key)
    const isSame =
      same?.startsDay === block.startsDay &&
      same.messages.length === messages.length &&
      same.messages.every((message, i) => message === messages[i])
    return isSame ? same : block
  })
}
