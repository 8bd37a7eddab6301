import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import { coerceTo, toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { UserAvatar } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import { markLoaded } from '@/patterns/lists/paged'
import type { TabItem } from '@/ui/tabs/tab'
import type { PlansTabId } from '../constants'

export interface PlansTab extends TabItem {
  id: PlansTabId
}

export interface PlansUserCard {
  id: Id
  name?: string
  firstName?: string
  lastName?: string
  post?: string
  avatar?: UserAvatar & { online?: boolean }
  online?: boolean
  deleted?: boolean
  email?: string
  phone?: string
  telegram?: string
  whatsapp?: string
  messenger?: boolean
}

/** In per cent, over all plans of a person. */
export interface DevelopmentPlanProgress {
  total: number
  changed: number
}

export interface PlansPerson {
  tabs?: PlansTab[]
  card?: PlansUserCard
  progress?: DevelopmentPlanProgress
}

export interface PlansOwner {
  /** Undefined for the user's own plans. */
  userId?: string
}

const newestProgress = latest()

export const usePlansMainStore = defineStore('plansMain', {
  state: () => ({
    /** By the user id in the page's address; '' is the user. */
    people: {} as Record<string, PlansPerson>,
  }),
  getters: {
    person:
      (state) =>
      (userId = ''): PlansPerson =>
        state.people[userId] ?? {},
  },
  actions: {
    put(userId = '', fields: PlansPerson) {
      this.people[userId] = { ...this.people[userId], ...fields }
    },
    async getPageTabs({ userId }: PlansOwner = {}) {
      const { data } = await portalHttpClient.get<{
        tabs: (Omit<PlansTab, 'id' | 'title'> & { key: PlansTabId; text: string })[]
      }>('/api/v1/development_plan/tabs', { params: { userId } })
      const tabs = toArray(data.tabs)
        .filter(({ key }) => key)
        .map(({ key, text, ...tab }) => ({ ...tab, id: key, title: text }))
      markLoaded(tabs)
      this.put(userId, { tabs })
      return tabs
    },
    async getUserInfo({ userId }: PlansOwner = {}) {
      const { data } = await portalHttpClient.get<{ user: PlansUserCard }>(
        '/api/v1/development_plan/user',
        { params: { userId } },
      )
      this.put(userId, { card: data.user })
    },
    async getUserProgress({ userId }: PlansOwner = {}) {
      const isNewest = newestProgress.start()
      const { data } = await portalHttpClient.get<{ progress: DevelopmentPlanProgress }>(
        '/api/v1/development_plan/progress',
        { params: { userId } },
      )
      // Each change asks for it.
      if (isNewest())
        this.put(userId, { progress: coerceTo({ total: 0, changed: 0 }, data.progress) })
    },
  },
})
