import type { NavigationGuardWithThis } from 'vue-router'
import { sendQuery } from '@/core/offline/send-query'
import { usePlansMainStore } from './store'

/** A slow portal keeps nobody from their own goals. */
const patience = 3000

async function ownTabs() {
  const store = usePlansMainStore()
  const known = store.person().tabs
  if (known) return known
  const late = new Promise<undefined>((resolve) => setTimeout(resolve, patience))
  return Promise.race([sendQuery('get', store.getPageTabs, {}).catch(() => undefined), late])
}

/** "/plans" leads managers to their people and everybody else to their own goals. */
export const plansGuard: NavigationGuardWithThis<undefined> = async (to) => {
  const tabs = (await ownTabs()) ?? []
  const has = (id: string) => tabs.some((tab) => tab.id === id)
  const isManager = has('employees') || has('my_team')
  if (!isManager) return { name: 'plans-my-goals', replace: true }
  if (to.name !== 'plans') return true
  return { name: has('employees') ? 'plans-employees' : 'plans-my-team', replace: true }
}
