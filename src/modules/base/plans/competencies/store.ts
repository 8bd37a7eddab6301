import { defineStore } from 'pinia'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import type { WhosePlans } from '../person/store'

/** A competency with the score of the last evaluation. */
export interface CompetencyResult {
  id: Id
  title?: string
  description?: string
  total: number
  /** The highest score; without a scale there is nothing to draw. */
  max?: number | null
}

export const usePlansSkillsStore = defineStore('plansSkills', {
  state: () => ({
    /** By the id in the page's address. */
    people: {} as Record<string, CompetencyResult[]>,
  }),
  actions: {
    async getSkillsData({ userId }: WhosePlans = {}) {
      const { data } = await portalHttpClient.get<{ competencies?: CompetencyResult[] }>(
        '/api/v1/development_plan/competencies',
        { params: { userId } },
      )
      if (data.competencies) this.people[userId ?? ''] = toArray(data.competencies, { total: 0 })
    },
  },
})
