import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import { SilentFailure } from '@/core/failure'
import { latest } from '@/core/latest'
import { currentUserId } from '@/core/session/auth'
import { sendToList } from '@/core/offline/unsent-items'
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
  parseChat,
  parseMessage,
  parseMessageUpdate,
  type MessageAnswer,
  type MessagePage,
  type MessageUpdate,
  type MessageContent,
  type MessengerChat,
  type MessengerMessage,
  type PageOptions,
} from './chat'
import { useMessengerStatus } from './status'

export interface SentMessage extends MessageContent {
  chatId: Id
  localId: string
}

export const chats = entityTable<MessengerChat>('messengerChats', () => ({
  user: { id: '', name: '', deleted: false, available: false, avatar: null },
  writable: false,
  new: 0,
}))

export function findChat({ chatId, userId }: { chatId?: Id; userId?: Id }) {
  if (chatId !== undefined || userId === undefined) return chats.get(chatId)
  return chats.all().find(({ user }) => sameId(user.id, userId))
}

/** A store of its own, because a change of language empties it together with the table of chats. */
const useChatList = defineStore('messengerChatList', {
  state: () => ({ chats: emptyList<Id>() }),
})

const newestChats = latest()
const newestSearch = latest()

function putChats({ items, finish }: Awaited<ReturnType<typeof api.fetchChats>>): Page<Id> {
  chats.put(items.map(parseChat))
  const ids = items.map(({ id }) => id).filter((id) => chats.get(id))
  // Some portals never report the end of the list: an empty page is the end.
  return { items: ids, hasMore: items.length > 0 && !coerceTo(false, finish) }
}

/** In a busy chat read events arrive all the time, so only the newest message is marked, every 2 s. */
let readUpTo: Id
const markReadThrottled = throttle(() => api.markRead(readUpTo), 2000)

export const useMessengerStore = defineStore('messenger', {
  scope: 'session',
  state: () => ({
    /** The loaded messages by chat id. Not reactive inside: replace a page, never change it. */
    pages: {} as Record<string, MessagePage>,
    /** The search in the open chat. Ids from the newest to the oldest. */
    foundMessages: null as { term: string; ids: Id[]; index: number } | null,
  }),
  getters: {
    chats: () => useChatList().chats,
    currentSearchedMessage: ({ foundMessages }) => foundMessages?.ids[foundMessages.index],
  },
  actions: {
    /** Further pages begin after the last loaded chat. */
    async getChats(page: number): Promise<Page<Id>> {
      return putChats(await api.fetchChats(page === 1 ? undefined : this.chats.items.at(-1)))
    },
    /** Moves changed and new chats to the top of the list; the others stay below. */
    async refreshChats() {
      if (this.chats.page === 0) return
      const isNewest = newestChats.start()
      const answer = await api.fetchChats()
      if (!isNewest()) return
      const last = answer.items.at(-1)?.id
      const lastMessage = () => chats.get(last)?.message?.id
      const lastMessageBefore = lastMessage()
      const { items, hasMore } = putChats(answer)
      const newIds = new Set(items.map(String))
      const others = this.chats.items.filter((id) => !newIds.has(String(id)))
      // If the last chat of the answer is new or has changed, unknown chats may follow it: load them again.
      const isKnown = this.chats.items.some((id) => sameId(id, last))
      const isJoined = isKnown && sameId(lastMessageBefore, lastMessage())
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
      keepsPosition,
      isCurrent = () => true,
      ...options
    }: {
      chatId?: Id
      userId?: Id
      /** Called with the answer; see `joinPage`. */
      keepsPosition?: () => boolean
      /** Called with the answer: false if the reader has jumped elsewhere meanwhile. */
      isCurrent?: () => boolean
    } & PageOptions) {
      const { chat, messages } = await api.fetchChatPage({ userId, chatId }, options)
      const { start, finish } = messages.pagination ?? {}
      const page: MessagePage = {
        items: messages.items,
        hasFirst: coerceTo<boolean>(false, start ?? false),
        // Without `finish` nothing follows.
        hasLast: coerceTo<boolean>(true, finish ?? true),
      }
      chats.put(parseChat(chat))
      if (isCurrent()) {
        const cached = this.pages[String(chat.id)]
        this.setPage(chat.id, joinPage(cached, page, options, keepsPosition?.()))
      }
      return chats.get(chat.id)!
    },

    /** Marks the loaded messages of the other user as read. */
    async readMessages(chatId: Id) {
      const page = this.pages[String(chatId)]
      const me = currentUserId()
      const last = page?.items.filter(({ author }) => !sameId(author.id, me)).at(-1)
      if (!page || !last) return
      await api.markRead(last.id)
      const current = this.pages[String(chatId)] ?? page
      const end = current.items.findIndex(({ id }) => sameId(id, last.id))
      this.setPage(chatId, {
        ...current,
        items: current.items.map((item, i) =>
          i <= end && !item.read ? { ...item, read: true } : item,
        ),
      })
      if (page.hasLast) chats.putNewest(chatId, { new: 0 })
      await useMessengerStatus().getGlobalData()
    },

    takeMessage(chatId: Id, message: MessengerMessage) {
      const page = this.pages[String(chatId)]
      if (page) this.setPage(chatId, putMessage(page, message))
      chats.put({ id: chatId, message })
      // Move the chat to the top now. When the list is shown again, rows would move under the finger.
      const others = this.chats.items.filter((id) => !sameId(id, chatId))
      if (others.length < this.chats.items.length) this.chats.items = [chatId, ...others]
    },

    /** Saves the draft on the portal and shows it in the list. */
    async saveDraft({ chatId, text, files }: { chatId: Id; text: string; files: FileItem[] }) {
      const page = this.pages[String(chatId)]
      const draft = parseMessage({
        id: '',
        text,
        files,
        author: { id: currentUserId() },
        created: String(Math.floor(Date.now() / 1000)),
        draft: true,
      })
      // `change` protects the draft from older answers that still arrive, also to the list that opens just now.
      const show = (message: MessengerMessage | null) =>
        chats.change(chatId, { message }, async () => {})
      if (text || files.length > 0) await show(draft)
      else if (page?.hasLast) await show(page.items.at(-1) ?? null)
      await api.postMessage(chatId, { text, files }, true)
    },

    async getPhotoData(file: File, options: UploadOptions = {}) {
      const form = { file, container: 'messenger' }
      return (await uploadForm<{ file: FileItem }>('/api/v1/file/upload', form, options)).file
    },

    /** Called by `sendInQueue`, which shows the message until it is sent. */
    async sendMessage(message: SentMessage) {
      const { chatId, text, files } = message
      const page = this.pages[String(chatId)]
      await sendToList(message, {
        // Several ids, as the last message may be deleted meanwhile.
        cached: page?.hasLast ? page.items.slice(-10).map(({ id }) => id) : undefined,
        ends: async () => [(await api.fetchChatPage({ chatId }, {})).messages.items.reverse()],
        write: () => api.postMessage(chatId, { text, files }),
        take: (arrived) => this.takeMessage(chatId, arrived),
      })
    },
    async getMessage({ chatId, id }: { chatId: Id; id: Id }): Promise<MessengerMessage> {
      const options = { message: id, pointer: 'both' } as const
      const { items } = (await api.fetchChatPage({ chatId }, options)).messages
      const message = items.find((item) => sameId(item.id, id) && !item.deleted)
      if (!message) throw goneError()
      return message
    },
    async editMessage({ chatId, id, ...content }: { chatId: Id; id: Id } & MessageContent) {
      const find = async () => {
        const message = await this.getMessage({ chatId, id })
        const { text, files } = message
        return hasSameContent(message, content) ? { message: { id, text, files } } : undefined
      }
      const ifUnanswered = checkSaved(find, { record: 'message' })
      const edited = await api.postMessageEdit(id, content, ifUnanswered)
      const update = { modified: true, ...edited, id, text: edited.text || content.text }
      this.changeMessage(chatId, update)
      return update
    },
    async deleteMessage({ chatId, id }: { chatId: Id; id: Id }) {
      await api.removeMessage(id)
      this.changeMessage(chatId, { id, deleted: true })
    },
    changeMessage(chatId: Id, update: MessageUpdate) {
      const page = this.pages[String(chatId)]
      if (page) this.setPage(chatId, changeMessage(page, update))
      const chat = chats.get(chatId)
      if (chat?.message && sameId(chat.message.id, update.id)) {
        chats.put({ id: chatId, message: { ...chat.message, ...update } })
      }
    },

    /** Handles a live event of the open chat. */
    handleEvent(chatId: Id, name: string, data: Record<string, unknown>) {
      if (
        name === 'messenger.chat.read' &&
        data.current &&
        !sameId(data.user as Id, currentUserId())
      ) {
        readUpTo = data.current as Id
        markReadThrottled()
      }
      const message = data.message as MessageAnswer | undefined
      if (!message?.id || message.draft) return
      if (name === 'messenger.chat.message.delete') {
        this.changeMessage(chatId, { id: message.id, deleted: true })
      } else if (name === 'messenger.chat.message.modify') {
        this.changeMessage(chatId, parseMessageUpdate(message))
      } else if (name === 'messenger.chat.message.create') {
        this.takeMessage(chatId, parseMessage(message))
      }
    },

    async searchMessage({ chatId, term }: { chatId: Id; term: string }) {
      const isNewest = newestSearch.start()
      const ids = await api.fetchMatches(chatId, term).catch(() => undefined)
      if (!isNewest()) return
      this.foundMessages = ids ? { term, ids: [...ids].reverse(), index: 0 } : null
      // After a failure the field searches again once the network is back.
      if (!ids) throw new SilentFailure('The search has failed')
    },
    clearSearch() {
      newestSearch.drop()
      this.foundMessages = null
    },
    /** 1: the next older match, -1: the next newer one. Begins again after the last. */
    goToMatch(step: 1 | -1) {
      const found = this.foundMessages
      if (!found?.ids.length) return
      const index = (found.index + step + found.ids.length) % found.ids.length
      // A new object, as the chat scrolls to the match also if it is the only one.
      this.foundMessages = { ...found, index }
    },
  },
})

/** Searches the loaded messages. */
export const findMessage = (chatId: Id, id?: Id) =>
  useMessengerStore().pages[String(chatId)]?.items.find((message) => sameId(message.id, id))
