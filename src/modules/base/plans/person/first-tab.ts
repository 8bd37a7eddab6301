import { sendQuery } from '@/core/offline/send-query'
import { usePlansMainStore, type PlansTab } from './store'

export function ownTabs(): Promise<PlansTab[]> {
  const store = usePlansMainStore()
  const cached = store.person().tabs
  return cached ? Promise.resolve(cached) : sendQuery('get', store.getPageTabs, {})
}

export const leadsOthers = (tabs: readonly PlansTab[]) =>
  tabs.some(({ id }) => id === 'employees' || id === 'my_team')

/**
 * Managers start with their team, others with their own goals. An address, not a route's name: the router compares
 * parameters, and wouldn't recognise the open page by its name alone.
 */
export function firstTab(tabs: readonly PlansTab[]): string {
  const first = ['employees', 'my_team'].find((id) => tabs.some((tab) => tab.id === id))
  return `/plans/${first ?? 'my_goals'}`
}
