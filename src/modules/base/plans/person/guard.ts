import type { NavigationGuardWithThis } from 'vue-router'
import { sendQuery } from '@/core/offline/send-query'

/** A slow portal keeps nobody from their own goals. */
const patience = 3000

async function ownTabs() {
  const { usePlansMainStore } = await import('./store')
  const store = usePlansMainStore()
  return store.person().tabs ?? sendQuery('get', store.getPageTabs, {})
}

/** "/plans" leads managers to their people and everybody else to their own goals. */
export const plansGuard: NavigationGuardWithThis<undefined> = async (to) => {
  const late = new Promise<undefined>((resolve) => setTimeout(resolve, patience))
  const tabs = (await Promise.race([ownTabs().catch(() => undefined), late])) ?? []
  const has = (id: string) => tabs.some((tab) => tab.id === id)
  const isManager = has('employees') || has('my_team')
  if (!isManager) return { name: 'plans-my-goals' }
  if (to.name !== 'plans') return true
  return { name: has('employees') ? 'plans-employees' : 'plans-my-team' }
}
