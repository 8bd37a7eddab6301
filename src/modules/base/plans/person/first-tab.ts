import type { RouteLocationRaw } from 'vue-router'
import { sendQuery } from '@/core/offline/send-query'
import { usePlansMainStore, type PlansTab } from './store'

export function ownTabs(): Promise<PlansTab[]> {
  const store = usePlansMainStore()
  const cached = store.person().tabs
  return cached ? Promise.resolve(cached) : sendQuery('get', store.getPageTabs, {})
}

export const leadsOthers = (tabs: readonly PlansTab[]) =>
  tabs.some(({ id }) => id === 'employees' || id === 'my_team')

/** Managers start with their team, others with their own goals. */
export function firstTab(tabs: readonly PlansTab[]): RouteLocationRaw {
  const has = (id: string) => tabs.some((tab) => tab.id === id)
  if (has('employees')) return { name: 'plans-employees' }
  return { name: has('my_team') ? 'plans-my-team' : 'plans-my-goals' }
}
