import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import { localTable } from '@/core/store/local-table'

/** The words that a write brings to the portal, as their form's draft held them. */
export interface SentDraft {
  name: string
  value: unknown
  /** What the fields held before, as JSON. */
  base?: string
  /** The draft that takes them when their record is gone. */
  ifGone?: string
}

/** A write that waits for the network. It belongs to the person and portal it was made for. */
export interface StoredRequest<Payload = unknown> {
  /** The store action, as "comments/sendVote". */
  action: string
  query: Payload
  time: number
  id: string
  /** `accountKey()` */
  owner: string
  /** When it was first sent in vain, in milliseconds. */
  triedSince?: number
  /** Its author gets the words back when the portal refuses it. */
  draft?: SentDraft
  /** The action that reads what it changes anew, as "comments/getComment". */
  refetch?: string
  /** Its own queue, as "chat/5": see `sendInQueue`. */
  queue?: string
  /** 'refused': stays in its own queue until its author sends it again ('resent') or discards it. */
  state: 'waiting' | 'refused' | 'resent'
}

const table = localTable<StoredRequest>('queue')
/** In the order in which they were made. */
const keyOf = ({ time, id }: StoredRequest) => `${time}-${id}`

/** Whether it is sent later also when the app ends before: a full phone takes nothing any more. */
export const isStored = (request: StoredRequest): boolean => table.isStored(keyOf(request))

/** Whether it still waits: another browser window may have sent it. */
export const isWaiting = (request: StoredRequest): boolean =>
  table.get(keyOf(request)) !== undefined

const readQueue = (): readonly StoredRequest[] => markRaw(table.all().map(([, request]) => request))

export const useNetworkStore = defineStore('network', {
  persist: ['status'],
  scope: 'device',
  state: () => ({
    /** Online, as far as the phone knows; the stored value holds until it has told. */
    status: true,
    /** How often it has come back since the start. */
    returns: 0,
    /** Always replaced as a whole (`markRaw`): Vue needn't watch each of a thousand writes. */
    storedRequests: readQueue(),
  }),
  getters: {
    isOffline: (state) => !state.status,
  },
  actions: {
    setStatus(status: boolean) {
      if (status && !this.status) this.returns += 1
      this.status = status
    },
    /** Tells whether it waits now. What the phone has no room for waits only in a queue, where it is shown. */
    pushRequest(request: StoredRequest): boolean {
      const waits = table.put(keyOf(request), request) || request.queue !== undefined
      if (waits) this.storedRequests = markRaw([...this.storedRequests, request])
      else table.remove(keyOf(request))
      return waits
    },
    changeRequest(id: string, news: Partial<StoredRequest>) {
      const request = this.storedRequests.find((one) => one.id === id)
      if (!request || !isWaiting(request)) return
      const changed = { ...request, ...news }
      table.put(keyOf(request), changed)
      const others = this.storedRequests.map((one) => (one === request ? changed : one))
      this.storedRequests = markRaw(others)
    },
    removeRequest(id: string) {
      const request = this.storedRequests.find((one) => one.id === id)
      if (!request) return
      table.remove(keyOf(request))
      this.storedRequests = markRaw(this.storedRequests.filter((one) => one !== request))
    },
    /** Another window of the browser has written or sent some. */
    readRequests() {
      this.storedRequests = readQueue()
    },
  },
})
