import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import { portalHttpClient } from '@/core/portal/http'
import { readEntry, writeEntry } from '@/core/store/local-table'

const base = '/api/v1/messenger'

export interface MessengerGlobalData {
  newMessagesCount?: number
  available?: boolean
  /** True as long as the rules are *not* accepted. */
  agreement?: boolean
}

async function fetchGlobalData() {
  const { data } = await portalHttpClient.get<{ data: MessengerGlobalData }>(base)
  return data.data
}

interface Agreement {
  /** Missing on some portals until the user has answered for the first time. */
  accepted?: boolean | null
}

const flags = { agreement: 'messengerAgreement', availability: 'messengerAvailability' } as const
const newestGlobalData = latest()

/** The data of the messenger's buttons. Home loads only this; the chats have their own store. */
export const useMessengerStatus = defineStore('messengerStatus', {
  scope: 'session',
  state: () => ({
    /** The user has a messenger; undefined until the portal's first answer. */
    availability: undefined as boolean | undefined,
    /** The user has accepted its rules. */
    agreement: false,
    /** The event stream has been opened. */
    isMessengerConnected: false,
    newMessagesCount: 0,
  }),
  actions: {
    /** Restores the flags of the last session, unless the portal has answered already. */
    restoreFlags() {
      this.agreement ||= readEntry(flags.agreement) === 'true'
      const availability = readEntry(flags.availability)
      if (availability) this.availability ??= availability === 'true'
    },
    setFlag(name: keyof typeof flags, isSet: boolean) {
      this[name] = isSet
      writeEntry(flags[name], () => String(isSet))
    },

    async getGlobalData({ firstBoot = false } = {}) {
      const isNewest = newestGlobalData.start()
      try {
        const preset = firstBoot ? window.QX_MESSENGER_PARAMS : undefined
        const data = preset ?? (await fetchGlobalData())
        if (!isNewest()) return
        this.newMessagesCount = data.newMessagesCount ?? 0
        this.setFlag('availability', Boolean(data.available))
        this.setFlag('agreement', !data.agreement)
      } catch (error) {
        // Later failures don't hide the messenger: only its count is out of date.
        if (firstBoot && isNewest()) this.setFlag('availability', false)
        throw error
      }
    },

    async getMessengerAgreement() {
      const { accepted } = (await portalHttpClient.get<Agreement>(`${base}/agreement`)).data
      this.setFlag('agreement', Boolean(accepted))
      return this.agreement
    },
    async acceptMessengerAgreement() {
      const { accepted } = (await portalHttpClient.post<Agreement>(`${base}/agreement`)).data
      this.setFlag('agreement', accepted ?? true)
      return this.agreement
    },
  },
})
