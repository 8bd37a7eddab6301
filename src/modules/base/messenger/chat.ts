import { coerceTo, toArray } from '@/core/portal/answer'
import { secondsOf } from '@/core/texts/dates'
import type { UserAvatar } from '@/core/session/user-record'
import { sameId, type Id } from '@/core/store/entities'
import type { FileItem } from '@/ui/files/file'

/** The other person of a chat. */
export interface ChatUser {
  id: Id
  name: string
  deleted: boolean
  /** Their profile may be opened. */
  available: boolean
  avatar: UserAvatar
  /** Unix time in seconds, as text. */
  lastSeen?: string
  userStatus?: { emoji?: string } | null
}

export interface MessageContent {
  /** HTML. */
  text: string
  files: FileItem[]
}

export interface MessengerMessage extends MessageContent {
  id: Id
  author: { id: Id }
  /** Unix time in milliseconds. */
  created: number
  /** The recipient has read it. */
  read: boolean
  modified: boolean
  deleted: boolean
  deletable: boolean
  editable: boolean
  /** The user hasn't sent it yet. */
  draft: boolean
}

export interface MessengerChat {
  id: Id
  user: ChatUser
  /** The user may write here. */
  writable: boolean
  /** The number of unread messages. */
  new: number
  /** The last message that the user has read. */
  lastMessageId?: Id | null
  /** The user's draft, or else the latest message. */
  message?: MessengerMessage | null
}

/** Successive messages of a chat, oldest first. */
export interface MessagePage {
  items: readonly MessengerMessage[]
  /** Includes the chat's first message. */
  hasFirst: boolean
  /** Includes the chat's last message. */
  hasLast: boolean
}

/** Requests the messages before (`back`), after (`front`) or around (`both`) a message. */
export interface PageOptions {
  message?: Id
  pointer?: 'back' | 'front' | 'both'
}

/** As the portal sends it: fields may be missing, `created` is in seconds, as text. */
export type MessageAnswer = Partial<Omit<MessengerMessage, 'created'>> & {
  id: Id
  created?: string
}
export type ChatAnswer = Omit<MessengerChat, 'message'> & { message?: MessageAnswer | null }

export const messageDefaults: Omit<MessengerMessage, 'id' | 'created'> = {
  text: '',
  files: [],
  author: { id: '' },
  read: false,
  modified: false,
  deleted: false,
  deletable: false,
  editable: false,
  draft: false,
}

export function parseMessage({ created, ...answer }: MessageAnswer): MessengerMessage {
  const message = coerceTo(messageDefaults, { ...messageDefaults, ...answer })
  return {
    ...message,
    files: toArray(message.files, { name: '', link: '', size: 0 }),
    created: secondsOf(created) * 1000 || Date.now(),
  }
}

/** Leaves out messages without an id. */
export const parseMessages = (answers: readonly (MessageAnswer | null | undefined)[] | null = []) =>
  toArray(answers).flatMap((answer) => (answer?.id ? [parseMessage(answer)] : []))

export type MessageUpdate = Partial<MessengerMessage> & { id: Id }

/** Contains only the fields that the portal has sent. */
export function parseMessageUpdate(answer: MessageAnswer): MessageUpdate {
  const fields = Object.entries(parseMessage(answer)).filter(([name]) => name in answer)
  return { ...Object.fromEntries(fields), id: answer.id }
}

export function parseChat({ message, ...chat }: ChatAnswer): MessengerChat {
  return { ...chat, message: parseMessages([message])[0] ?? null }
}

/** For comparing contents: equal texts and files have equal keys. The key of an empty message is ''. */
export const contentKey = ({ text, files }: MessageContent) =>
  text || files.length > 0 ? JSON.stringify([text, files.map(({ id }) => id)]) : ''

/**
 * Joins a new page with the loaded messages. Older messages are added before them, newer ones after them.
 * Any other page is joined where it overlaps; without an overlap it replaces the loaded messages.
 */
export function joinPage(
  cached: MessagePage | undefined,
  page: MessagePage,
  { message, pointer }: PageOptions = {},
  /** The reader has scrolled up: without an overlap the loaded messages stay. */
  keepsPosition = false,
): MessagePage {
  if (!cached?.items.length) return page
  const pageIds = new Set(page.items.map(({ id }) => String(id)))
  const isInPage = cached.items.map(({ id }) => pageIds.has(String(id)))

  if (message !== undefined && (pointer === 'back' || pointer === 'front')) {
    const end = pointer === 'back' ? cached.items[0] : cached.items.at(-1)
    // Another part of the chat has been loaded meanwhile.
    if (!sameId(end?.id, message)) return cached
    const ids = new Set(cached.items.map(({ id }) => String(id)))
    const fresh = page.items.filter(({ id }) => !ids.has(String(id)))
    // Some portals never report the end of a chat: a page without new messages is the end.
    const isEnd = fresh.length === 0
    return pointer === 'back'
      ? { ...cached, items: [...fresh, ...cached.items], hasFirst: page.hasFirst || isEnd }
      : { ...cached, items: [...cached.items, ...fresh], hasLast: page.hasLast || isEnd }
  }
  if (!isInPage.includes(true)) return keepsPosition ? { ...cached, hasLast: false } : page

  // Loaded messages beyond the page stay only if the page ends with a loaded message: otherwise there
  // may be a gap between them.
  const first = isInPage.indexOf(true)
  const last = isInPage.lastIndexOf(true)
  const isJoinedBefore = sameId(cached.items[first]!.id, page.items[0]!.id)
  const isJoinedAfter = sameId(cached.items[last]!.id, page.items.at(-1)!.id)
  return {
    items: [
      ...(isJoinedBefore ? cached.items.slice(0, first) : []),
      ...page.items,
      ...(isJoinedAfter ? cached.items.slice(last + 1) : []),
    ],
    hasFirst: page.hasFirst || (isJoinedBefore && cached.hasFirst),
    hasLast: page.hasLast || (isJoinedAfter && cached.hasLast),
  }
}

/** The portal's order. Messages written at the same time may arrive in another one. */
const isLater = (a: MessengerMessage, b: MessengerMessage) =>
  (a.created - b.created || Number(a.id) - Number(b.id)) > 0

/** Adds a message, or updates it if it is loaded already. */
export function putMessage(page: MessagePage, message: MessengerMessage): MessagePage {
  if (page.items.some(({ id }) => sameId(id, message.id))) return changeMessage(page, message)
  // There is a gap before the new message. It will be loaded with the missing ones.
  if (!page.hasLast) return page
  const before = page.items.filter((item) => !isLater(item, message))
  const after = page.items.filter((item) => isLater(item, message))
  return { ...page, items: [...before, message, ...after] }
}

export function changeMessage(page: MessagePage, update: MessageUpdate): MessagePage {
  const items = page.items.map((item) =>
    sameId(item.id, update.id) ? { ...item, ...update } : item,
  )
  return { ...page, items }
}

/** The other user's first unread message after a read one. */
export function firstUnread(items: readonly MessengerMessage[], me: Id): Id | undefined {
  return items.find(({ read, author }, i) => !read && items[i - 1]?.read && !sameId(author.id, me))
    ?.id
}

/** Removes outer spaces, non-breaking spaces and empty lines of the HTML. */
export function cleanHtmlString(html: string): string {
  return html
    .trim()
    .replaceAll('&nbsp;', ' ')
    .replaceAll(/\n{2,}/g, '\n')
}

/**
 * The paragraphs of a message without further markup, links or entities. Most messages are like that and
 * can skip the HTML cleaning, which is slow.
 */
export function plainLines(html: string): string[] | undefined {
  if (!/^(<p>[^<>&]*<\/p>\s*)+$/.test(html) || /https?:|www\./i.test(html)) return undefined
  return [...html.matchAll(/<p>([^<]*)/g)].map(([, line]) => line!)
}
