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
  /** Their page may be opened. */
  available: boolean
  avatar: UserAvatar
  /** Seconds since 1970 as text. */
  lastSeen?: string
  userStatus?: { emoji?: string } | null
}

/** What its writer gives a message. */
export interface MessageWords {
  /** HTML. */
  text: string
  files: FileItem[]
}

export interface MessengerMessage extends MessageWords {
  id: Id
  author: { id: Id }
  /** Milliseconds. */
  created: number
  /** By its receiver. */
  read: boolean
  modified: boolean
  deleted: boolean
  deletable: boolean
  editable: boolean
  /** Still being written by the signed-in person. */
  draft: boolean
}

export interface MessengerChat {
  id: Id
  user: ChatUser
  /** The signed-in person may write here. */
  writable: boolean
  /** Unread messages. */
  new: number
  /** The last one read; absent while nothing has been. */
  lastMessageId?: Id | null
  /** The latest message, or what the signed-in person has begun to write; null in an empty chat. */
  message?: MessengerMessage | null
}

/** A run of neighbouring messages, the oldest first. */
export interface MessagePage {
  items: readonly MessengerMessage[]
  /** The chat's first message is among them … */
  hasFirst: boolean
  /** … and its last. */
  hasLast: boolean
}

/** Which part of the chat is wanted, seen from `message`. */
export interface PageOptions {
  message?: Id
  pointer?: 'back' | 'front' | 'both'
}

/** As the portal sends them: a field may be absent, the time is text. */
export type MessageAnswer = Partial<Omit<MessengerMessage, 'created'>> & {
  id: Id
  created?: string
}
export type ChatAnswer = Omit<MessengerChat, 'message'> & { message?: MessageAnswer | null }

const messageForm: Omit<MessengerMessage, 'id' | 'created'> = {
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

export function readMessage({ created, ...answer }: MessageAnswer): MessengerMessage {
  const message = coerceTo(messageForm, { ...messageForm, ...answer })
  return {
    ...message,
    files: toArray(message.files, { name: '', link: '', size: 0 }),
    created: secondsOf(created) * 1000 || Date.now(),
  }
}

/** Without an id a message could be neither read nor told from the others. */
export const readMessages = (sent: readonly (MessageAnswer | null | undefined)[] | null = []) =>
  toArray(sent).flatMap((one) => (one?.id ? [readMessage(one)] : []))

/** What is new in a message that is known: whatever the portal leaves out stays as it was. */
export function readNews(sent: MessageAnswer): Partial<MessengerMessage> & { id: Id } {
  const fields = Object.entries(readMessage(sent)).filter(([name]) => name in sent)
  return { ...Object.fromEntries(fields), id: sent.id }
}

export function readChat({ message, ...chat }: ChatAnswer): MessengerChat {
  return { ...chat, message: readMessages([message])[0] ?? null }
}

/** Tells whether two messages say the same; one without anything is an empty text. */
export const wordsKey = ({ text, files }: MessageWords) =>
  text || files.length > 0 ? JSON.stringify([text, files.map(({ id }) => id)]) : ''

/**
 * Joins a page with what is known of the chat. Older and newer pages follow the message that the
 * request named; any other is joined where it overlaps, and replaces what lies too far away.
 */
export function joinPage(
  cached: MessagePage | undefined,
  page: MessagePage,
  { message, pointer }: PageOptions = {},
  /** Whoever is reading stays there: what lies too far away comes when they have read on. */
  staysPut = false,
): MessagePage {
  if (!cached?.items.length) return page
  const coming = new Map(page.items.map((item) => [String(item.id), item]))
  const shared = cached.items.map(({ id }) => coming.has(String(id)))

  if (message !== undefined && (pointer === 'back' || pointer === 'front')) {
    const end = pointer === 'back' ? cached.items[0] : cached.items.at(-1)
    // Another part of the chat is shown by now.
    if (!sameId(end?.id, message)) return cached
    const ids = new Set(cached.items.map(({ id }) => String(id)))
    const fresh = page.items.filter(({ id }) => !ids.has(String(id)))
    // Where nothing more comes the chat ends, whether the portal says so or not.
    const isEnd = fresh.length === 0
    return pointer === 'back'
      ? { ...cached, items: [...fresh, ...cached.items], hasFirst: page.hasFirst || isEnd }
      : { ...cached, items: [...cached.items, ...fresh], hasLast: page.hasLast || isEnd }
  }
  if (!shared.includes(true)) return staysPut ? { ...cached, hasLast: false } : page

  // What lies beyond the page still follows it only where the page itself ends with a known message.
  const first = shared.indexOf(true)
  const last = shared.lastIndexOf(true)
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

/** In the portal's order; the answers to two who write at once may come in another. */
const isLater = (a: MessengerMessage, b: MessengerMessage) =>
  (a.created - b.created || Number(a.id) - Number(b.id)) > 0

/** A message that came by itself or in answer to one sent: it stands once. */
export function putMessage(page: MessagePage, message: MessengerMessage): MessagePage {
  if (page.items.some(({ id }) => sameId(id, message.id))) return changeMessage(page, message)
  // Between the loaded messages and this one others are missing: it comes with them.
  if (!page.hasLast) return page
  const before = page.items.filter((item) => !isLater(item, message))
  const after = page.items.filter((item) => isLater(item, message))
  return { ...page, items: [...before, message, ...after] }
}

/** News of a message; of one that isn't loaded they change nothing. */
export function changeMessage(
  page: MessagePage,
  news: Partial<MessengerMessage> & { id: Id },
): MessagePage {
  const items = page.items.map((item) => (sameId(item.id, news.id) ? { ...item, ...news } : item))
  return { ...page, items }
}

/** Where the unread messages of the other person begin, if something before them was read. */
export function firstUnread(items: readonly MessengerMessage[], me: Id): Id | undefined {
  return items.find(({ read, author }, i) => !read && items[i - 1]?.read && !sameId(author.id, me))
    ?.id
}

/** What a message or the last line of a chat may not keep: outer blanks and empty lines. */
export function cleanHtmlString(html: string): string {
  return html
    .trim()
    .replaceAll('&nbsp;', ' ')
    .replaceAll(/\n{2,}/g, '\n')
}

/** Most messages are a few words without markup or links: such need no cleaning, which takes its time. */
export function plainLines(html: string): string[] | undefined {
  if (!/^(<p>[^<>&]*<\/p>\s*)+$/.test(html) || /https?:|www\./i.test(html)) return undefined
  return [...html.matchAll(/<p>([^<]*)/g)].map(([, line]) => line!)
}
