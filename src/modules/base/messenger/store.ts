import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import { latest } from '@/core/latest'
import { currentUserId } from '@/core/session/auth'
import { sendToList } from '@/core/offline/own-queue'
import { checkSaved } from '@/core/offline/if-unanswered'
import { hasSameContent } from '@/core/offline/same-words'
import { coerceTo } from '@/core/portal/answer'
import { throttle } from '@/core/throttle'
import { goneError } from '@/core/portal/http'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'
import { entityTable, sameId, type Id } from '@/core/store/entities'
import { emptyList, hasMoreAfter, type Page } from '@/patterns/lists/paged'
import type { FileItem } from '@/ui/files/file'
import * as api from './api'
import {
  changeMessage,
  joinPage,
  putMessage,
  readChat,
  readMessage,
  readNews,
  type MessageAnswer,
  type MessagePage,
  type MessageWords,
  type MessengerChat,
  type MessengerMessage,
  type PageOptions,
} from './chat'
import { useMessengerStatus } from './status'

export interface SentMessage extends MessageWords {
  chatId: Id
  localId: string
}

/** The chats that the list and the open chat share. */
export const chats = entityTable<MessengerChat>('messengerChats', () => ({
  user: { id: '', name: '', deleted: false, available: false, avatar: null },
  writable: false,
  new: 0,
}))

export function findChat({ chatId, userId }: { chatId?: Id; userId?: Id }) {
  if (chatId !== undefined || userId === undefined) return chats.get(chatId)
  return chats.all().find(({ user }) => sameId(user.id, userId))
}

/** Emptied with the chats that it names. */
const useChatList = defineStore('messengerChatList', {
  state: () => ({ chats: emptyList<Id>() }),
})

const newestChats = latest()
const newestSearch = latest()

function putChats({ items, finish }: Awaited<ReturnType<typeof api.fetchChats>>): Page<Id> {
  chats.put(items.map(readChat))
  const ids = items.map(({ id }) => id).filter((id) => chats.get(id))
  // Nothing follows the last chat, whether the portal says so or not.
  return { items: ids, hasMore: items.length > 0 && !coerceTo(false, finish) }
}

/** In a large chat somebody reads all the time; the last message that was read speaks for the others. */
let readUpTo: Id
const tellRead = throttle(() => api.fetchReadMarker(readUpTo), 2000)

export const useMessengerStore = defineStore('messenger', {
  scope: 'session',
  state: () => ({
    /** What is loaded of each chat, by its id. Replaced, never changed: nothing in it is watched. */
    pages: {} as Record<string, MessagePage>,
    /** The search in the open chat: ids from the newest to the oldest. */
    foundMessages: null as { term: string; ids: Id[]; index: number } | null,
  }),
  getters: {
    chats: () => useChatList().chats,
    currentSearchedMessage: ({ foundMessages }) => foundMessages?.ids[foundMessages.index],
  },
  actions: {
    /** A page of the list; it goes on after the last chat that is known. */
    async getChats(page: number): Promise<Page<Id>> {
      return putChats(await api.fetchChats(page === 1 ? undefined : this.chats.items.at(-1)))
    },
    /** Something has happened: the chats concerned come first, the others stay below them. */
    async refreshChats() {
      if (this.chats.page === 0) return
      const isNewest = newestChats.start()
      const answer = await api.fetchChats()
      if (!isNewest()) return
      const last = answer.items.at(-1)?.id
      const lastMessage = () => chats.get(last)?.message?.id
      const before = lastMessage()
      const { items, hasMore } = putChats(answer)
      const fresh = new Set(items.map(String))
      const others = this.chats.items.filter((id) => !fresh.has(String(id)))
      // Behind a chat in which something has happened others may follow that aren't known yet.
      const isKnown = this.chats.items.some((id) => sameId(id, last))
      const isJoined = isKnown && sameId(before, lastMessage())
      this.chats.items = isJoined ? [...items, ...others] : items
      if (!isJoined) this.chats.hasMore = hasMore
    },

    async searchUsers({ term, page }: { term: string; page: number }) {
      const { items, pagination } = await api.fetchUsers(term, page)
      return { items, hasMore: hasMoreAfter(pagination) }
    },
    async getFullUserData(userId: Id) {
      return api.fetchProfile(userId)
    },

    setPage(chatId: Id, page: MessagePage) {
      this.pages[String(chatId)] = markRaw(page)
    },
    async getUserChat({
      chatId,
      userId,
      staysPut,
      isWanted = () => true,
      ...options
    }: {
      chatId?: Id
      userId?: Id
      /** Nobody is thrown to the end by what has come meanwhile: asked with the answer, too. */
      staysPut?: () => boolean
      /** Asked with the answer: the reader may have gone elsewhere in the chat. */
      isWanted?: () => boolean
    } & PageOptions) {
      const { chat, messages } = await api.fetchChatPage({ userId, chatId }, options)
      const { start, finish } = messages.pagination ?? {}
      const page: MessagePage = {
        items: messages.items,
        hasFirst: coerceTo<boolean>(false, start ?? false),
        // Only a portal that has more says so.
        hasLast: coerceTo<boolean>(true, finish ?? true),
      }
      chats.put(readChat(chat))
      if (isWanted()) {
        const cached = this.pages[String(chat.id)]
        this.setPage(chat.id, joinPage(cached, page, options, staysPut?.()))
      }
      return chats.get(chat.id)!
    },

    /** The portal counts what the other person wrote as read. */
    async readMessages(chatId: Id) {
      const page = this.pages[String(chatId)]
      const me = currentUserId()
      const last = page?.items.filter(({ author }) => !sameId(author.id, me)).at(-1)
      if (!page || !last) return
      await api.fetchReadMarker(last.id)
      const now = this.pages[String(chatId)] ?? page
      const end = now.items.findIndex(({ id }) => sameId(id, last.id))
      this.setPage(chatId, {
        ...now,
        items: now.items.map((item, i) =>
          i <= end && !item.read ? { ...item, read: true } : item,
        ),
      })
      // A list that was asked for before doesn't bring them back.
      if (page.hasLast) await chats.change(chatId, { new: 0 }, async () => {})
      await useMessengerStatus().getGlobalData()
    },

    takeMessage(chatId: Id, message: MessengerMessage) {
      const page = this.pages[String(chatId)]
      if (page) this.setPage(chatId, putMessage(page, message))
      chats.put({ id: chatId, message })
      // The list would bring it to the top only once somebody is back there, under their finger.
      const others = this.chats.items.filter((id) => !sameId(id, chatId))
      if (others.length < this.chats.items.length) this.chats.items = [chatId, ...others]
    },

    /** The portal keeps what somebody has begun to write; the list shows it at once. */
    async saveDraft({ chatId, text, files }: { chatId: Id; text: string; files: FileItem[] }) {
      const page = this.pages[String(chatId)]
      const draft = readMessage({
        id: '',
        text,
        files,
        author: { id: currentUserId() },
        created: String(Math.floor(Date.now() / 1000)),
        draft: true,
      })
      // A list that was asked for before doesn't take it away.
      const show = (message: MessengerMessage | null) =>
        chats.change(chatId, { message }, async () => {})
      if (text || files.length > 0) await show(draft)
      else if (page?.hasLast) await show(page.items.at(-1) ?? null)
      await api.postMessage(chatId, { text, files, draft: true })
    },

    async getPhotoData(file: File, options: UploadOptions = {}) {
      const form = { file, container: 'messenger' }
      return (await uploadForm<{ file: FileItem }>('/api/v1/file/upload', form, options)).file
    },

    /** Of a message that shows in its chat already: `sendInQueue`. */
    async sendMessage(message: SentMessage) {
      const { chatId, text, files } = message
      const page = this.pages[String(chatId)]
      await sendToList(message, {
        // The very last may be deleted meanwhile.
        cached: page?.hasLast ? page.items.slice(-10).map(({ id }) => id) : undefined,
        ends: async () => [(await api.fetchChatPage({ chatId }, {})).messages.items.reverse()],
        write: () => api.postMessage(chatId, { text, files }),
        take: (arrived) => this.takeMessage(chatId, arrived),
      })
    },
    /** As the portal has it now. */
    async getMessage({ chatId, id }: { chatId: Id; id: Id }): Promise<MessengerMessage> {
      const around = { message: id, pointer: 'both' } as const
      const { items } = (await api.fetchChatPage({ chatId }, around)).messages
      const message = items.find((one) => sameId(one.id, id) && !one.deleted)
      if (!message) throw goneError()
      return message
    },
    async editMessage({ chatId, id, ...content }: { chatId: Id; id: Id } & api.MessageContent) {
      const find = async () => {
        const message = await this.getMessage({ chatId, id })
        const { text, files } = message
        return hasSameContent(message, content) ? { message: { id, text, files } } : undefined
      }
      const ifUnanswered = checkSaved(find, { record: 'message' })
      const edited = await api.postMessageEdit(id, content, ifUnanswered)
      const news = { modified: true, ...edited, id, text: edited.text || content.text }
      this.changeMessage(chatId, news)
      return news
    },
    async deleteMessage({ chatId, id }: { chatId: Id; id: Id }) {
      await api.removeMessage(id)
      this.changeMessage(chatId, { id, deleted: true })
    },
    changeMessage(chatId: Id, news: Partial<MessengerMessage> & { id: Id }) {
      const page = this.pages[String(chatId)]
      if (page) this.setPage(chatId, changeMessage(page, news))
      const chat = chats.get(chatId)
      if (chat?.message && sameId(chat.message.id, news.id)) {
        chats.put({ id: chatId, message: { ...chat.message, ...news } })
      }
    },

    /** What the portal tells of an open chat. */
    takeEvent(chatId: Id, name: string, data: Record<string, unknown>) {
      if (
        name === 'messenger.chat.read' &&
        data.current &&
        !sameId(data.user as Id, currentUserId())
      ) {
        readUpTo = data.current as Id
        tellRead()
      }
      const message = data.message as MessageAnswer | undefined
      if (!message?.id || message.draft) return
      if (name === 'messenger.chat.message.delete') {
        this.changeMessage(chatId, { id: message.id, deleted: true })
      } else if (name === 'messenger.chat.message.modify') {
        this.changeMessage(chatId, readNews(message))
      } else if (name === 'messenger.chat.message.create') {
        this.takeMessage(chatId, readMessage(message))
      }
    },

    async searchMessage({ chatId, term }: { chatId: Id; term: string }) {
      const isNewest = newestSearch.start()
      // A search that failed has found nothing.
      const ids = await api.fetchMatches(chatId, term).catch(() => undefined)
      if (!isNewest()) return
      this.foundMessages = ids ? { term, ids: [...ids].reverse(), index: 0 } : null
    },
    forgetFound() {
      newestSearch.drop()
      this.foundMessages = null
    },
    /** 1: to the next older match, -1: to the next newer one; round and round. */
    walkFound(step: 1 | -1) {
      const found = this.foundMessages
      if (!found?.ids.length) return
      found.index = (found.index + step + found.ids.length) % found.ids.length
    },
  },
})

/** One that is loaded. */
export const findMessage = (chatId: Id, id?: Id) =>
  useMessengerStore().pages[String(chatId)]?.items.find((one) => sameId(one.id, id))
