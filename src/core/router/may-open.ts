import type { RouteLocationRaw } from 'vue-router'
import { useModulesStore } from '@/core/modules/modules'
import { currentRouter } from './current'

/** Whether a page is open to this person, by the guard's own rule. For whatever leads there; reactive. */
export function mayOpen(to: RouteLocationRaw): boolean {
  const { module } = currentRouter().resolve(to).meta
  return !module || useModulesStore().getModulesAccessByName(module)
}

/** Whether the portal has closed a page. Before it has told, nothing on home comes and goes. Reactive. */
export const isClosedPage = (to: RouteLocationRaw) => useModulesStore().isKnown && !mayOpen(to)
