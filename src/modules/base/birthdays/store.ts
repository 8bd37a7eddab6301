import { defineStore } from 'pinia'
import { checkSavedInList } from '@/core/offline/check-saved-in-list'
import { hasSameWords } from '@/core/offline/same-words'
import { toArray, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { currentUserId } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import { today } from '@/core/texts'
import { emptyList, putPage, type Page, type Paged, type Pagination } from '@/patterns/lists/paged'
import {
  birthdayPeople,
  congratulations,
  type BirthdayCongratulation,
  type BirthdayUser,
} from './birthday'

export interface BirthdayTab {
  /** 'today', 'coming' or 'past', as in the address. */
  key: string
  text: string
}

interface HomeBirthdays {
  users: BirthdayUser[]
  /** Includes people that home doesn't show. */
  total: number
  /** The stored birthdays are valid on this day only. */
  day: string
}

const emptyLists = (): Record<string, Paged<Id>> => ({
  today: emptyList(),
  coming: emptyList(),
  past: emptyList(),
})

async function fetchCongratulations(userId: Id, page: number) {
  const { data } = await portalHttpClient.get<{
    user?: BirthdayUser
    items: BirthdayCongratulation[]
    pagination: Pagination
  }>(portalPath`/api/v1/birthday/${userId}/congratulations`, {
    params: { page: page > 1 ? page : undefined },
  })
  return data
}

export const useBirthdaysStore = defineStore('birthdays', {
  persist: ['home'],
  state: () => ({
    tabs: [] as BirthdayTab[],
    /** By the tab's key. */
    lists: emptyLists(),
    listsDay: today.value,
    home: null as HomeBirthdays | null,
  }),
  getters: {
    isHomeOfToday: (state) => state.home?.day === today.value,
  },
  actions: {
    /** Clears the lists if they were loaded on another day. */
    clearOldLists() {
      if (this.listsDay === today.value) return
      this.lists = emptyLists()
      this.listsDay = today.value
    },

    setHome(answer: unknown) {
      const { users, pagination } = Object(answer) as {
        users?: BirthdayUser[]
        pagination?: Pagination
      }
      if (!users) return
      birthdayPeople.put(users)
      this.home = { users, total: pagination?.totalRecords ?? users.length, day: today.value }
    },

    async getTabs() {
      const { data } = await portalHttpClient.get<{ tabs: BirthdayTab[] }>('/api/v1/birthday/tabs')
      this.tabs = toArray(data.tabs)
      return this.tabs
    },

    async getBirthdays({ period, page }: { period: string; page: number }): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<{
        items: BirthdayUser[]
        pagination: Pagination
      }>('/api/v1/birthday/users', { params: { period, page: page > 1 ? page : undefined } })
      return putPage(birthdayPeople.put, data)
    },

    /** A person's congratulations; also updates the person. */
    async getUserCongratulations({
      userId,
      page = 1,
    }: {
      userId: Id
      page?: number
    }): Promise<Page<Id>> {
      const data = await fetchCongratulations(userId, page)
      if (data.user) birthdayPeople.put(withId({ ...data.user }, userId))
      return putPage(congratulations.put, data)
    },

    async getCongratulation(id: Id) {
      const { data } = await portalHttpClient.get<{ item: BirthdayCongratulation }>(
        portalPath`/api/v1/birthday/congratulation/${id}`,
      )
      const item = withId(data.item, id)
      congratulations.put(item)
      return item
    },

    async sendCongratulation({ userId, text }: { userId: Id; text: string }) {
      await portalHttpClient.post<object>(
        portalPath`/api/v1/birthday/${userId}/congratulate`,
        toFormData({ text }),
        {
          ifUnanswered: checkSavedInList({
            list: (page) => fetchCongratulations(userId, page),
            isSame: ({ author, text: savedText }) =>
              sameId(author?.id, currentUserId()) && hasSameWords(savedText, text),
            answer: (one) => one,
          }),
        },
      )
    },
  },
})
