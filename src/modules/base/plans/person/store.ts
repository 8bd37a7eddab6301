import { defineStore } from 'pinia'
import { coerceTo, toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { UserAvatar } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import { markRead } from '@/patterns/lists/paged'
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

/** Of all a person's plans, in per cent. */
export interface DevelopmentPlanProgress {
  total: number
  changed: number
}

/** What is known about somebody; a failed load leaves it as it was. */
export interface PlansPerson {
  tabs?: PlansTab[]
  card?: PlansUserCard
  progress?: DevelopmentPlanProgress
}

/** The user's own page names nobody. */
export interface WhosePlans {
  userId?: string
}

export const usePlansMainStore = defineStore('plansMain', {
  state: () => ({
    /** By the id in the page's address, so that nobody is shown what belongs to another. */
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
    async getPageTabs({ userId }: WhosePlans = {}) {
      const { data } = await portalHttpClient.get<{
        tabs: (Omit<PlansTab, 'id' | 'title'> & { key: PlansTabId; text: string })[]
      }>('/api/v1/development_plan/tabs', { params: { userId } })
      const tabs = toArray(data.tabs)
        .filter(({ key }) => key)
        .map(({ key, text, ...tab }) => ({ ...tab, id: key, title: text }))
      markRead(tabs)
      this.put(userId, { tabs })
      return tabs
    },
    async getUserInfo({ userId }: WhosePlans = {}) {
      const { data } = await portalHttpClient.get<{ user: PlansUserCard }>(
        '/api/v1/development_plan/user',
        { params: { userId } },
      )
      this.put(userId, { card: data.user })
    },
    async getUserProgress({ userId }: WhosePlans = {}) {
      const { data } = await portalHttpClient.get<{ progress: DevelopmentPlanProgress }>(
        '/api/v1/development_plan/progress',
        { params: { userId } },
      )
      this.put(userId, { progress: coerceTo({ total: 0, changed: 0 }, data.progress) })
    },
  },
})
