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
  /** Some portals tell nothing of whoever was never asked. */
  accepted?: boolean | null
}

const flags = { agreement: 'messengerAgreement', availability: 'messengerAvailability' } as const
const newestGlobalData = latest()

/** What a button to the messenger shows: whether there is one, and what is unread. The chats come later. */
export const useMessengerStatus = defineStore('messengerStatus', {
  scope: 'session',
  state: () => ({
    /** The messenger is there for this person; undefined until the portal has told once … */
    availability: undefined as boolean | undefined,
    /** … who has accepted its rules … */
    agreement: false,
    /** … and hears of new messages. */
    isMessengerConnected: false,
    newMessagesCount: 0,
  }),
  actions: {
    /** What the last start knew; the portal may have answered already. */
    recallFlags() {
      this.agreement ||= readEntry(flags.agreement) === 'true'
      const availability = readEntry(flags.availability)
      if (availability) this.availability ??= availability === 'true'
    },
    setFlag(name: keyof typeof flags, isSet: boolean) {
      this[name] = isSet
      writeEntry(flags[name], () => String(isSet))
    },

    /** The number of unread messages, and whether this person has a messenger at all. */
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
        // A count that couldn't be brought up to date takes nobody's messenger away.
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
