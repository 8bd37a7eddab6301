import type { Id } from '@/core/store/entities'
import type { MessengerMessage } from './chat'

/** A few neighbouring messages, drawn together. */
export interface MessageBlock {
  /** The id of its first message. */
  key: Id
  messages: readonly MessengerMessage[]
  /** Its first message is the first of its day among those loaded. */
  startsDay: boolean
  /** Counted from the block that was there first: what comes above has places below zero. */
  place: number
}

/** Blocks that the browser leaves out together while they are out of view. */
export interface MessageSection {
  key: number
  blocks: readonly MessageBlock[]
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
  earlier: readonly MessageBlock[] = [],
): MessageBlock[] {
  const former = new Map(earlier.map((block) => [block.key, block]))
  const firstKnown = items.findIndex(({ id }) => former.has(id))
  /** Older messages fill their blocks towards the known ones. */
  const offset = firstKnown > 0 ? firstKnown % size : 0

  const starts: number[] = []
  items.forEach(({ id }, i) => {
    const isFull = i - (starts.at(-1) ?? -size) >= size
    if (i === 0 || former.has(id) || isFull || (offset > 0 && i === offset)) starts.push(i)
  })
  const anchor = starts.findIndex((start) => former.has(items[start]!.id))
  const origin = anchor < 0 ? 0 : former.get(items[starts[anchor]!]!.id)!.place - anchor

  return starts.map((start, n) => {
    const messages = items.slice(start, starts[n + 1])
    const block = {
      key: messages[0]!.id,
      messages,
      startsDay: isNewDay(messages[0]!, items[start - 1]),
      place: origin + n,
    }
    const same = former.get(block.key)
    const isSame =
      same?.startsDay === block.startsDay &&
      same.place === block.place &&
      hasSame(same.messages, messages)
    return isSame ? same : block
  })
}

const hasSame = <Item>(some: readonly Item[], others: readonly Item[]) =>
  some.length === others.length && some.every((item, i) => item === others[i])

const sectionSize = 10

export function intoSections(
  blocks: readonly MessageBlock[],
  earlier: readonly MessageSection[] = [],
): MessageSection[] {
  const sections = new Map<number, MessageBlock[]>()
  for (const block of blocks) {
    const key = Math.floor(block.place / sectionSize)
    const section = sections.get(key)
    if (section) section.push(block)
    else sections.set(key, [block])
  }
  return [...sections].map(([key, itsBlocks]) => {
    const same = earlier.find((section) => section.key === key)
    return same && hasSame(same.blocks, itsBlocks) ? same : { key, blocks: itsBlocks }
  })
}
