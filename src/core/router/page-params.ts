import {
  useRoute,
  type RouteLocationNormalized,
  type RouteLocationRaw,
  type Router,
} from 'vue-router'
import type { Id } from '@/core/store/entities'
import { currentPage, currentRouter, openAddress } from './current'
import { openWithState, useNavigationState } from './navigation-state'
import { useSettingsStore } from './settings'

/**
 * What the address names; an empty text for what it leaves out. A page reads it once: an address that
 * names something else builds the page anew.
 */
export function usePageParams<Name extends string>(...names: Name[]): Record<Name, string> {
  const { params } = useRoute()
  return Object.fromEntries(names.map((name) => [name, String(params[name] ?? '')])) as Record<
    Name,
    string
  >
}

/** What an address names beside its tab. The router may put an empty text for what it leaves out. */
export const namedParams = ({ params, meta: { tab } }: RouteLocationNormalized) =>
  Object.entries(params).filter(([param, value]) => value && param !== tab)

/** Pages that differ in nothing but their tab are the same page. */
const identity = (route: RouteLocationNormalized) =>
  JSON.stringify([route.meta.tab ? '' : route.name, namedParams(route)])

/** The router keeps a component whose parameters change; here the next record gets a page of its own. */
export function remountForNewRecord(router: Router): void {
  const shown = ({ matched }: RouteLocationNormalized) => matched.at(-1)?.components?.default
  router.afterEach((to, from, failure) => {
    const { isSameRecord, hasChanged } = useNavigationState().value
    if (failure || shown(to) !== shown(from) || isSameRecord) return
    if (hasChanged || identity(to) !== identity(from)) useSettingsStore().reloadRouterView()
  })
}

/** Opens a page on which something has changed: whoever is there already gets it anew. */
export function openChanged(to: RouteLocationRaw): void {
  const page = currentPage()
  const { path, query, hash } = currentRouter().resolve(to)
  if (path !== page.path) return openAddress(to)
  // What the page belongs to, as the plan that it was opened from, holds.
  const same = { path, query: { ...page.query, ...query }, hash, force: true }
  openWithState(same, { hasChanged: true }, { replace: true })
}

/**
 * Links may name a record by another id than its own. Called with that one, the address follows and
 * keeps all else that it holds, unless the user has gone on.
 */
export function useOwnIdInAddress(param: string): (own: Id) => void {
  const { name: page, params: opened } = currentPage()
  const state = useNavigationState()
  return (own) => {
    const { name, params, query, hash } = currentPage()
    const id = String(own)
    if (name !== page || params[param] !== opened[param] || params[param] === id) return
    openWithState(
      { params: { [param]: id }, query, hash },
      { ...state.value, isSameRecord: true },
      { replace: true },
    )
  }
}
