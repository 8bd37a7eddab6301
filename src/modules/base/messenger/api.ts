import { toArray, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath, type IfUnanswered } from '@/core/portal/http'
import type { UserAvatar, UserProfileField } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import type { Pagination } from '@/patterns/lists/paged'
import {
  parseMessages,
  parseMessageUpdate,
  type ChatAnswer,
  type MessageAnswer,
  type MessageContent,
  type PageOptions,
} from './chat'

const base = '/api/v1/messenger'
const pageSize = 20

/** The latest chats, or those after `chat` in the list. */
export async function fetchChats(chat?: Id) {
  const { data } = await portalHttpClient.get<{
    chats?: { items?: ChatAnswer[]; finish?: boolean | null } | null
  }>(`${base}/chat`, { params: { pageSize, chat } })
  return { ...data.chats, items: toArray(data.chats?.items) }
}

export interface FoundUser {
  id: Id
  /** HTML, as is the subtitle. */
  name: string
  subtitle?: string
  avatar: UserAvatar
}

export async function fetchUsers(term: string, page: number) {
  const { data } = await portalHttpClient.get<{
    users?: { items?: FoundUser[]; pagination?: Pagination } | null
  }>(`${base}/search`, { params: { term, page: page === 1 ? undefined : page } })
  return { ...data.users, items: toArray(data.users?.items, { name: '' }) }
}

/** Custom fields of a profile. Portals send a date as text or as a record. */
export type ProfileField =
  | UserProfileField
  | { name: string; label: string; type: 'date'; value?: { date?: string } | null }

export async function fetchProfile(userId: Id) {
  const { data } = await portalHttpClient.get<{ profile?: { fields?: ProfileField[] } }>(
    portalPath`/api/v1/messenger/user/${userId}/profile`,
  )
  return toArray(data.profile?.fields)
}

export interface ChatPageAnswer {
  chat: ChatAnswer
  messages?: {
    items?: MessageAnswer[]
    pagination?: { start?: boolean | null; finish?: boolean | null }
  } | null
}

/** Without options: the chat's latest messages. */
export async function fetchChatPage(
  { userId, chatId }: { userId?: Id; chatId?: Id },
  options: PageOptions,
) {
  const path =
    userId === undefined
      ? portalPath`/api/v1/messenger/chat/${chatId ?? ''}`
      : portalPath`/api/v1/messenger/user/${userId}`
  const { data } = await portalHttpClient.get<ChatPageAnswer>(path, {
    params: { pageSize, ...options },
  })
  // The answer may lack the id of the requested chat.
  const chat = chatId === undefined ? data.chat : withId(data.chat, chatId)
  const items = parseMessages(data.messages?.items).filter(({ draft }) => !draft)
  return { chat, messages: { ...data.messages, items } }
}

/** Ids of the messages that contain the text, oldest first. */
export async function fetchMatches(chatId: Id, term: string) {
  const { data } = await portalHttpClient.get<{ messages?: Id[] }>(
    portalPath`/api/v1/messenger/chat/${chatId}/messages/search`,
    { params: { term } },
  )
  return toArray(data.messages)
}

/** Marks the chat as read up to the message. */
export async function markRead(messageId: Id) {
  await portalHttpClient.get(portalPath`/api/v1/messenger/message/${messageId}`, { isWrite: true })
}

export async function removeMessage(messageId: Id) {
  await portalHttpClient.delete(portalPath`/api/v1/messenger/message/${messageId}`)
}

/** The files have been uploaded before. */
function contentForm({ text, files }: MessageContent, draft?: boolean) {
  return toFormData({ text, draft, files: files.map(({ id }) => id) })
}

export async function postMessage(chatId: Id, content: MessageContent, draft?: boolean) {
  const { data } = await portalHttpClient.post<{ message: MessageAnswer }>(
    portalPath`/api/v1/messenger/chat/${chatId}/messages`,
    contentForm(content, draft),
  )
  return parseMessages([data.message])[0]
}

export async function postMessageEdit(
  messageId: Id,
  content: MessageContent,
  ifUnanswered: IfUnanswered<{ message: MessageAnswer }>,
) {
  const { data } = await portalHttpClient.post<{ message: MessageAnswer }>(
    portalPath`/api/v1/messenger/message/${messageId}`,
    contentForm(content),
    { ifUnanswered },
  )
  return parseMessageUpdate(data.message)
}

/** The address of the server-sent events about a topic. */
export async function requestStreamUrl(topic: string) {
  const { data } = await portalHttpClient.post<{ url?: string }>(
    '/api/v1/mercure',
    toFormData({ topics: [topic] }),
  )
  return data.url
}
