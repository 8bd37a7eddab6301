import type { Id } from '@/core/store/entities'
import type { MessengerMessage } from './chat'

/** A few successive messages, drawn together. */
export interface MessageBlock {
  /** The id of its first message. */
  key: Id
  messages: readonly MessengerMessage[]
  /** Its first message is the first of a day. */
  startsDay: boolean
  /** Counted from the first block drawn. Blocks of older messages have negative positions. */
  position: number
}

/** Blocks that the browser skips together while they are out of view. */
export interface MessageSection {
  key: number
  blocks: readonly MessageBlock[]
}

/** The number of messages that a slow phone draws within a frame. */
const size = 3

/** Days are those of the phone's time zone. */
export function isNewDay(message: MessengerMessage, before?: MessengerMessage): boolean {
  return (
    !before || new Date(message.created).toDateString() !== new Date(before.created).toDateString()
  )
}

/** Divides a chat into blocks. Unchanged blocks stay the same objects, so they aren't drawn again. */
export function intoBlocks(
  items: readonly MessengerMessage[],
  previous: readonly MessageBlock[] = [],
): MessageBlock[] {
  const known = new Map(previous.map((block) => [block.key, block]))
  const firstKnown = items.findIndex(({ id }) => known.has(id))
  /** Older messages are added in full blocks, except the topmost one. */
  const topSize = firstKnown > 0 ? firstKnown % size : 0

  const starts: number[] = []
  items.forEach(({ id }, i) => {
    const isFull = i - (starts.at(-1) ?? -size) >= size
    if (i === 0 || known.has(id) || isFull || (topSize > 0 && i === topSize)) starts.push(i)
  })
  const anchor = starts.findIndex((start) => known.has(items[start]!.id))
  const firstPosition = anchor < 0 ? 0 : known.get(items[starts[anchor]!]!.id)!.position - anchor

  return starts.map((start, n) => {
    const messages = items.slice(start, starts[n + 1])
    const block = {
      key: messages[0]!.id,
      messages,
      startsDay: isNewDay(messages[0]!, items[start - 1]),
      position: firstPosition + n,
    }
    const before = known.get(block.key)
    const isUnchanged =
      before?.startsDay === block.startsDay &&
      before.position === block.position &&
      haveSameItems(before.messages, messages)
    return isUnchanged ? before : block
  })
}

const haveSameItems = <Item>(a: readonly Item[], b: readonly Item[]) =>
  a.length === b.length && a.every((item, i) => item === b[i])

const blocksPerSection = 10

/** Unchanged sections stay the same objects, too. */
export function intoSections(
  blocks: readonly MessageBlock[],
  previous: readonly MessageSection[] = [],
): MessageSection[] {
  const sections = new Map<number, MessageBlock[]>()
  for (const block of blocks) {
    const key = Math.floor(block.position / blocksPerSection)
    const section = sections.get(key)
    if (section) section.push(block)
    else sections.set(key, [block])
  }
  return [...sections].map(([key, sectionBlocks]) => {
    const before = previous.find((section) => section.key === key)
    return before && haveSameItems(before.blocks, sectionBlocks)
      ? before
      : { key, blocks: sectionBlocks }
  })
}
