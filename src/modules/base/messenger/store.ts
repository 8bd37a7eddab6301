import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import { latest } from '@/core/latest'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'
import { entityTable, type Id } from '@/core/store/entities'
import { emptyList, hasMoreAfter, type Page } from '@/patterns/lists/paged'
import type { FileItem } from '@/ui/files/file'
import * as api from './api'
import {
  changeMessage,
  isSame,
  joinPage,
  putMessage,
  readChat,
  readMessage,
  type MessageAnswer,
  type MessagePage,
  type MessengerChat,
  type MessengerMessage,
  type PageOptions,
} from './chat'
import { currentUserId } from './embedding'

/** The chats that the list and the open chat share. */
export const chats = entityTable<MessengerChat>('messengerChats', () => ({
  user: { id: '', name: '', deleted: false, available: false, avatar: null },
  writable: false,
  new: 0,
}))

export function findChat({ chatId, userId }: { chatId?: Id; userId?: Id }) {
  if (userId === undefined) return chats.get(chatId)
  return chats.all().find(({ user }) => isSame(user.id, userId))
}

/** A message on its way to the portal, known by a mark of its own. */
export interface OutgoingMessage {
  mark: string
  chatId: Id
  text: string
  files: FileItem[]
  created: number
  hasFailed?: boolean
}

/** The field under a chat. It outlives the screen, as what is on its way from it does. */
export interface ChatField {
  text: string
  files: FileItem[]
  /** The draft as the portal holds it. */
  saved?: string
  isSaving: boolean
  /** Messages on their way. */
  sending: number
  /** The portal may still tell of a former draft. */
  isOlderComing: () => boolean
  /** While an older message is being changed: the new one that had been begun before. */
  begun?: { text: string; files: readonly FileItem[] }
}

const flags = { agreement: 'messengerAgreement', availability: 'messengerAvailability' } as const
const newestGlobalData = latest()
const newestChats = latest()
const newestSearch = latest()

function putChats({ items, finish }: Awaited<ReturnType<typeof api.fetchChats>>): Page<Id> {
  chats.put(items.map(readChat))
  return { items: items.map(({ id }) => id), hasMore: !finish }
}

export const useMessengerStore = defineStore('messenger', {
  state: () => ({
    /** The messenger is there for this person … */
    availability: false,
    /** … who has accepted its rules … */
    agreement: false,
    /** … and hears of new messages. */
    isMessengerConnected: false,
    newMessagesCount: 0,
    chats: emptyList<Id>(),
    /** What is loaded of each chat, by its id. Replaced, never changed: nothing in it is watched. */
    pages: {} as Record<string, MessagePage>,
    outgoing: [] as OutgoingMessage[],
    /** By the chat's id. */
    fields: {} as Record<string, ChatField>,
    /** Messages that are being changed, by chat: leaving the chat keeps them. */
    editingMessages: {} as Record<string, MessengerMessage>,
    /** The search in the open chat: ids from the newest to the oldest. */
    foundMessages: null as { term: string; ids: Id[]; index: number } | null,
  }),
  getters: {
    currentSearchedMessage: ({ foundMessages }) => foundMessages?.ids[foundMessages.index],
  },
  actions: {
    /** What the last start knew, until the portal has answered. */
    recallFlags() {
      this.agreement = localStorage.getItem(flags.agreement) === 'true'
      this.availability = localStorage.getItem(flags.availability) === 'true'
    },
    setFlag(name: keyof typeof flags, isSet: boolean) {
      this[name] = isSet
      localStorage.setItem(flags[name], String(isSet))
    },

    /** The number of unread messages, and whether this person has a messenger at all. */
    async getGlobalData({ firstBoot = false } = {}) {
      const isNewest = newestGlobalData.start()
      try {
        const given = firstBoot ? window.QX_MESSENGER_PARAMS : undefined
        const data = given ?? (await api.fetchGlobalData())
        if (!isNewest()) return
        this.newMessagesCount = data.newMessagesCount ?? 0
        this.setFlag('availability', Boolean(data.available))
        this.setFlag('agreement', !data.agreement)
      } catch (error) {
        // A count that couldn't be brought up to date takes nobody's messenger away.
        if (firstBoot && isNewest()) this.setFlag('availability', false)
        throw error
      }
    },

    async getMessengerAgreement() {
      const { accepted } = await api.fetchAgreement()
      this.setFlag('agreement', accepted)
      return accepted
    },
    async acceptMessengerAgreement() {
      const { accepted } = await api.postAgreement()
      this.setFlag('agreement', accepted)
      return accepted
    },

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
      const { items, hasMore } = putChats(answer)
      const fresh = new Set(items.map(String))
      const others = this.chats.items.filter((id) => !fresh.has(String(id)))
      const isJoined = others.length < this.chats.items.length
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
      isWanted = () => true,
      ...options
    }: {
      chatId?: Id
      userId?: Id
      /** Asked with the answer: the reader may have gone elsewhere in the chat. */
      isWanted?: () => boolean
    } & PageOptions) {
      const { chat, messages } = await api.fetchChatPage({ userId, chatId }, options)
      const { start, finish } = messages.pagination ?? {}
      const page: MessagePage = {
        items: messages.items.map(readMessage).filter(({ draft }) => !draft),
        hasFirst: Boolean(start),
        hasLast: finish !== false,
      }
      chats.put(readChat(chat))
      if (isWanted()) this.setPage(chat.id, joinPage(this.pages[String(chat.id)], page, options))
      return chats.get(chat.id)!
    },

    /** The portal counts what the other person wrote as read. */
    async readMessages(chatId: Id) {
      const page = this.pages[String(chatId)]
      const me = currentUserId()
      const last = page?.items.filter(({ author }) => !isSame(author.id, me)).at(-1)
      if (!page || !last) return
      await api.fetchReadMarker(last.id)
      const now = this.pages[String(chatId)] ?? page
      const end = now.items.findIndex(({ id }) => isSame(id, last.id))
      this.setPage(chatId, {
        ...now,
        items: now.items.map((item, i) =>
          i <= end && !item.read ? { ...item, read: true } : item,
        ),
      })
      // A list that was asked for before doesn't bring them back.
      if (page.hasLast) await chats.change(chatId, { new: 0 }, async () => {})
      await this.getGlobalData()
    },

    /** Shown at once; `sendMessage` brings it to the portal. */
    addOutgoing(message: Omit<OutgoingMessage, 'mark' | 'created'>): OutgoingMessage {
      const created = Date.now()
      const outgoing = { ...message, mark: `${created}-${Math.random()}`, created }
      this.outgoing.push(outgoing)
      return outgoing
    },
    removeOutgoing(mark: string) {
      this.outgoing = this.outgoing.filter((message) => message.mark !== mark)
    },
    async sendMessage({ mark, chatId, text, files }: OutgoingMessage) {
      const own = () => this.outgoing.find((message) => message.mark === mark)
      Object.assign(own() ?? {}, { hasFailed: false })
      try {
        const message = readMessage(await api.postMessage(chatId, { text, files }))
        this.takeMessage(chatId, message)
        // Whoever was reading far above is on the way to the end.
        const isFar = this.pages[String(chatId)]?.hasLast === false
        if (isFar) await this.getUserChat({ chatId }).catch(() => {})
        this.removeOutgoing(mark)
        return message
      } catch (error) {
        Object.assign(own() ?? {}, { hasFailed: true })
        throw error
      }
    },
    takeMessage(chatId: Id, message: MessengerMessage) {
      const page = this.pages[String(chatId)]
      if (page) this.setPage(chatId, putMessage(page, message))
      chats.put({ id: chatId, message })
    },

    fieldOf(chatId: Id): ChatField {
      this.fields[String(chatId)] ??= {
        text: '',
        files: [],
        isSaving: false,
        sending: 0,
        isOlderComing: () => false,
      }
      return this.fields[String(chatId)]!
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
      if (text || files.length > 0) chats.put({ id: chatId, message: draft })
      else if (page?.hasLast) chats.put({ id: chatId, message: page.items.at(-1) ?? null })
      await api.postMessage(chatId, { text, files, draft: true })
    },

    async getPhotoData(file: File, options: UploadOptions = {}) {
      const form = { file, container: 'messenger' }
      return (await uploadForm<{ file: FileItem }>('/api/v1/file/upload', form, options)).file
    },

    setEditingMessage(chatId: Id, message: MessengerMessage) {
      this.editingMessages[String(chatId)] = message
    },
    deleteEditingMessage(chatId: Id) {
      delete this.editingMessages[String(chatId)]
    },
    async editMessage({ chatId, id, ...content }: { chatId: Id; id: Id } & api.MessageContent) {
      this.changeMessage(chatId, readMessage(await api.postMessageEdit(id, content)))
    },
    async deleteMessage({ chatId, id }: { chatId: Id; id: Id }) {
      await api.removeMessage(id)
      this.changeMessage(chatId, { id, deleted: true })
    },
    changeMessage(chatId: Id, news: Partial<MessengerMessage> & { id: Id }) {
      const page = this.pages[String(chatId)]
      if (page) this.setPage(chatId, changeMessage(page, news))
      const chat = chats.get(chatId)
      if (chat?.message && isSame(chat.message.id, news.id)) {
        chats.put({ id: chatId, message: { ...chat.message, ...news } })
      }
    },

    /** What the portal tells of an open chat. */
    takeEvent(chatId: Id, name: string, data: Record<string, unknown>) {
      if (name === 'messenger.chat.read' && !isSame(data.user as Id, currentUserId())) {
        void api.fetchReadMarker(data.current as Id).catch(() => {})
      }
      const message = data.message as MessageAnswer | undefined
      if (!message) return
      if (name === 'messenger.chat.message.delete') {
        this.changeMessage(chatId, { id: message.id, deleted: true })
      } else if (name === 'messenger.chat.message.modify') {
        this.changeMessage(chatId, readMessage(message))
      } else if (name === 'messenger.chat.message.create') {
        const own = this.outgoing.find(
          ({ chatId: id, text }) => isSame(id, chatId) && text === message.text,
        )
        if (own && isSame(message.author?.id, currentUserId())) this.removeOutgoing(own.mark)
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
