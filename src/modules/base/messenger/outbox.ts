import { defineStore } from 'pinia'
import { backoff } from '@/core/offline/backoff'
import { useNetworkStore } from '@/core/offline/network'
import { isAway } from '@/core/offline/offline-error'
import { inOneWindow } from '@/core/one-window'
import { tellReason } from '@/core/portal/tell-failure'
import { currentUserId, useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import { arrivedAs, unsentTable, type Tried } from '@/core/store/unsent'
import { postMessage } from './api'
import { wordsKey, type MessageWords, type MessengerMessage } from './chat'
import { useMessengerStore } from './store'

/** A message on its way to the portal, known by a mark of its own. */
export interface OutgoingMessage extends MessageWords, Tried {
  mark: string
  chatId: Id
  created: number
  /** It isn't there yet, and its writer sees it … */
  hasFailed?: boolean
  /** … for the portal doesn't take it: only its writer sends it again. */
  isRefused?: boolean
  /** By the phone, where other windows of the browser find it, too. */
  isKept?: boolean
}

const unsent = unsentTable<OutgoingMessage>('messages')
/** By the chat's id. */
const deliveries = new Map<string, Promise<void>>()
const retry = backoff({ first: 5000, longest: 60_000 })

/**
 * What was sent off and the portal doesn't have yet, also after a restart. Each chat has a queue of its
 * own: messages arrive in the order in which they were written, and no chat waits for another.
 */
export const useOutbox = defineStore('messengerOutbox', {
  outlives: 'language',
  state: () => ({ messages: [] as OutgoingMessage[] }),
  getters: {
    of: (state) => (chatId?: Id) =>
      state.messages.filter((message) => sameId(message.chatId, chatId)),
    isSendingTo(): (chatId: Id) => boolean {
      return (chatId) => this.of(chatId).some(({ hasFailed }) => !hasFailed)
    },
  },
  actions: {
    /** Shown at once; `send` brings it to the portal. */
    add(words: MessageWords & { chatId: Id }) {
      const created = Date.now()
      const mark = `${created}-${Math.random()}`
      const message: OutgoingMessage = { ...words, mark, created, isKept: true }
      this.messages.push({ ...message, isKept: unsent.keep(mark, message) })
    },
    note(mark: string, news: Partial<OutgoingMessage>) {
      const message = this.messages.find((one) => one.mark === mark)
      if (!message) return
      Object.assign(message, news)
      // One that another window of the browser has sent doesn't come back.
      if (!message.isKept || unsent.get(mark)) unsent.keep(mark, message)
    },
    remove(mark: string) {
      this.messages = this.messages.filter((message) => message.mark !== mark)
      unsent.forget(mark)
    },
    /** What seemed lost and stands in the chat all the same. */
    dropArrived(chatId: Id) {
      const newestFirst = [...(useMessengerStore().pages[String(chatId)]?.items ?? [])].reverse()
      for (const lost of this.of(chatId)) {
        const isIt = ({ author, ...message }: MessengerMessage) =>
          sameId(author.id, currentUserId()) && wordsKey(message) === wordsKey(lost)
        if (arrivedAs(lost, newestFirst, isIt)) this.remove(lost.mark)
      }
    },

    /** Also what the last start, a closed window of the browser or a lost answer has left. */
    resume() {
      const known = new Set(this.messages.map(({ mark }) => mark))
      this.messages.push(...unsent.all().filter(({ mark }) => !known.has(mark)))
      for (const { chatId } of this.messages) void this.send(chatId)
    },
    send(chatId: Id): Promise<void> {
      const key = String(chatId)
      const delivery =
        deliveries.get(key) ?? this.deliver(chatId).finally(() => deliveries.delete(key))
      deliveries.set(key, delivery)
      return delivery
    },
    async deliver(chatId: Id) {
      const next = () => this.of(chatId).find(({ isRefused }) => !isRefused)
      // Without a network or a session they wait until there is one.
      const canSend = () => !useNetworkStore().isOffline && useAuthStore().isSignedIn
      for (let message = next(); message && canSend(); message = next()) {
        const { mark } = message
        // oxlint-disable-next-line no-await-in-loop -- one after the other
        await inOneWindow(`messages/${chatId}`, async () => {
          if (this.isStillHere(mark)) await this.post(mark)
        })
        // Without an answer it stays the first: what follows would overtake it.
        if (next()?.mark === mark) return retry.again(this.resume)
      }
    },
    /** Another window of the browser may have sent it meanwhile, or tried to. */
    isStillHere(mark: string): boolean {
      const message = this.messages.find((one) => one.mark === mark)
      const kept = unsent.get(mark)
      if (message?.isKept && !kept) this.remove(mark)
      else if (message && kept) Object.assign(message, kept)
      return this.messages.some((one) => one.mark === mark && !one.isRefused)
    },
    async post(mark: string) {
      const messenger = useMessengerStore()
      const message = this.messages.find((one) => one.mark === mark)!
      const { chatId, text, files } = message
      const page = () => messenger.pages[String(chatId)]
      try {
        // Sent a second time it would stand there twice.
        if (message.isTried || !page()) {
          await messenger.getUserChat({ chatId })
          this.dropArrived(chatId)
          if (!this.messages.includes(message)) return
        }
        const last = page()?.hasLast ? (page()!.items.at(-1)?.id ?? null) : undefined
        const { after = last } = message
        this.note(mark, { isTried: true, after })
        const sent = await postMessage(chatId, { text, files })
        if (sent) messenger.takeMessage(chatId, sent)
        // Whoever was reading far above is on the way to the end.
        const isFar = page()?.hasLast === false
        if (isFar || !sent) await messenger.getUserChat({ chatId }).catch(() => {})
        this.remove(mark)
        retry.reset()
      } catch (error) {
        // Told once, however often it is tried.
        if (!message.hasFailed) tellReason(error)
        this.note(mark, { hasFailed: true, isRefused: !isAway(error) })
      }
    },
  },
})
