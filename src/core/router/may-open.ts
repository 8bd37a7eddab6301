import type { RouteLocationRaw } from 'vue-router'
import { useModulesStore } from '@/core/modules/modules'
import { currentRouter } from './current'

/** Whether the guard lets the user open a page, to hide links to closed ones. Reactive. */
export function mayOpen(to: RouteLocationRaw): boolean {
  const { module } = currentRouter().resolve(to).meta
  return !module || useModulesStore().getModulesAccessByName(module)
}

/**
 * Whether the portal has closed a page; false until it has answered, so that home doesn't flicker. Reactive.
 */
export const isClosedPage = (to: RouteLocationRaw) => useModulesStore().isKnown && !mayOpen(to)
