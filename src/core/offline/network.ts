import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import { localTable } from '@/core/store/local-table'
import { settleOutcome } from './outcomes'

/** The draft of a form, as it was sent. */
export interface SentDraft {
  name: string
  value: unknown
  /** The fields without the user's changes, as JSON. */
  base?: string
  /** The draft that gets the value when its record is gone. */
  ifGone?: string
}

/** A write that waits for the network: a request of the offline queue. */
export interface StoredRequest<Payload = unknown> {
  /** The store action, as "comments/sendVote". */
  action: string
  /** What the action is called with. */
  query: Payload
  time: number
  id: string
  /** `accountKey()`: it is sent for this user and portal only. */
  owner: string
  /** When it first failed, in milliseconds. */
  triedSince?: number
  /** The portal has answered it with 401. Another 401 after a new sign-in refuses it, or it would end each session. */
  hasEndedSession?: boolean
  /** Restored when the portal refuses the write. */
  draft?: SentDraft
  /** The action that reads the changed record, as "comments/getComment". */
  refetch?: string
  /**
   * The writes of a queue are sent in order; queues don't wait for each other. Each store has one, named as it, and
   * each chat, as "chat/5". Likes share one: home and the item's own page send them through different stores.
   */
  queue: string
  /** A message or comment, which shows in its place until the portal has it: see `sendInQueue`. */
  isShown?: boolean
  /** 'refused': a shown one stays until its author sends it again ('resent') or discards it. */
  state: 'waiting' | 'refused' | 'resent'
}

const table = localTable<StoredRequest>('queue')
/** Sorts them by time. */
const keyOf = ({ time, id }: StoredRequest) => `${time}-${id}`

/** Whether it outlives the app: on a full phone it waits only as long as the app is open. */
export const isStored = (request: StoredRequest): boolean => table.isStored(keyOf(request))

/** Whether it still waits: another browser window may have sent it. */
export const isWaiting = (request: StoredRequest): boolean =>
  table.get(keyOf(request)) !== undefined

const readQueue = (): readonly StoredRequest[] => markRaw(table.all().map(([, request]) => request))

export const useNetworkStore = defineStore('network', {
  persist: ['status'],
  scope: 'device',
  state: () => ({
    /** Whether the phone is online. The stored value is used until the phone reports it. */
    status: true,
    /** How often the network has come back since the start. */
    reconnects: 0,
    /** The same, and how often the portal has answered after single requests without an answer. */
    returns: 0,
    /** When it last came back, by `performance.now()`. */
    reconnectedAt: -Infinity,
    /** Counts up when writes that had waited have been sent: what is on the screen was loaded before. */
    lateWrites: 0,
    /** Replaced as a whole (`markRaw`), so that Vue doesn't watch each of a thousand writes. */
    storedRequests: readQueue(),
  }),
  getters: {
    isOffline: (state) => !state.status,
  },
  actions: {
    setStatus(status: boolean) {
      const isBack = status && !this.status
      this.status = status
      if (isBack) this.reconnect()
    },
    /** The network is back. The phone may not have reported that it was lost. */
    reconnect() {
      this.reconnectedAt = performance.now()
      this.reconnects += 1
      this.returns += 1
    },
    pushRequest(request: StoredRequest) {
      table.put(keyOf(request), request)
      this.storedRequests = markRaw([...this.storedRequests, request])
    },
    changeRequest(id: string, change: Partial<StoredRequest>) {
      const request = this.storedRequests.find((request) => request.id === id)
      if (!request || !isWaiting(request)) return
      const changed = { ...request, ...change }
      table.put(keyOf(request), changed)
      const others = this.storedRequests.map((other) => (other === request ? changed : other))
      this.storedRequests = markRaw(others)
    },
    removeRequest(id: string) {
      const request = this.storedRequests.find((request) => request.id === id)
      if (!request) return
      table.remove(keyOf(request))
      this.storedRequests = markRaw(this.storedRequests.filter((other) => other !== request))
    },
    /** Another browser window has changed the queue: it has sent those that are gone. */
    readRequests() {
      const before = this.storedRequests
      this.storedRequests = readQueue()
      const ids = new Set(this.storedRequests.map(({ id }) => id))
      for (const { id } of before) if (!ids.has(id)) settleOutcome(id)
    },
  },
})

/** Phones report a network a moment before it works: requests that fail just then are worth another try. */
export const isJustOnline = (): boolean =>
  performance.now() - useNetworkStore().reconnectedAt < 10_000
