import { defineStore } from 'pinia'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import type { PlansOwner } from '../person/store'

export interface CompetencyResult {
  id: Id
  title?: string
  description?: string
  total: number
  /** The highest possible score. Without it no bar is shown. */
  max?: number | null
}

export const usePlansSkillsStore = defineStore('plansSkills', {
  state: () => ({
    /** By the user id in the page's address; '' is the user. */
    people: {} as Record<string, CompetencyResult[]>,
  }),
  actions: {
    async getSkillsData({ userId }: PlansOwner = {}) {
      const { data } = await portalHttpClient.get<{ competencies?: CompetencyResult[] }>(
        '/api/v1/development_plan/competencies',
        { params: { userId } },
      )
      if (data.competencies) this.people[userId ?? ''] = toArray(data.competencies, { total: 0 })
    },
  },
})
