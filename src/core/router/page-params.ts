import {
  isNavigationFailure,
  NavigationFailureType,
  useRoute,
  type RouteLocation,
  type RouteLocationNormalized,
  type RouteLocationRaw,
  type Router,
} from 'vue-router'
import type { Id } from '@/core/store/entities'
import { currentPage, currentRouter, isStaying } from './current'
import {
  openWithState,
  useNavigationState,
  withState,
  type NavigationState,
} from './navigation-state'
import { useSettingsStore } from './settings'

/**
 * The parameters of the page's address; a missing one is an empty string. They don't change: an address with
 * other parameters rebuilds the page.
 */
export function usePageParams<Name extends string>(...names: Name[]): Record<Name, string> {
  const { params } = useRoute()
  return Object.fromEntries(names.map((name) => [name, String(params[name] ?? '')])) as Record<
    Name,
    string
  >
}

/** The parameters of a route except its tab and empty ones. */
export const namedParams = ({ params, meta: { tab } }: RouteLocationNormalized) =>
  Object.entries(params).filter(([param, value]) => value && param !== tab)

/** Equal for pages that differ only in their tab. */
const identity = (route: RouteLocationNormalized) =>
  JSON.stringify([route.meta.tab ? '' : route.name, namedParams(route)])

/** Rebuilds the page for another record: the router alone would reuse the component. */
export function remountForNewRecord(router: Router): void {
  const componentOf = ({ matched }: RouteLocationNormalized) => matched.at(-1)?.components?.default
  router.afterEach((to, from, failure) => {
    const { isSameRecord, hasChanged } = useNavigationState().value
    if (failure || componentOf(to) !== componentOf(from) || isSameRecord) return
    if (hasChanged || identity(to) !== identity(from)) useSettingsStore().reloadRouterView()
  })
}

/**
 * Opens a page whose data has changed; rebuilds it if it is open, also by an address that redirects to it.
 * `values` are given to the page.
 */
export function openAndRefresh(to: RouteLocationRaw, values: NavigationState = {}): void {
  const state = { ...values, hasChanged: true }
  const page = currentPage()
  const { path, query, hash } = currentRouter().resolve(to)
  const rebuild = (address: Pick<RouteLocation, 'query' | 'hash'>) =>
    openWithState({ path: page.path, ...address, force: true }, state, { replace: true })
  // Keep the query: it may name the plan from which the page was opened.
  if (path === page.path) return rebuild({ query: { ...page.query, ...query }, hash })
  void currentRouter()
    .push(withState(to, state))
    .then((failure) => {
      // The guard redirects to the page that explains a closed module. It has to remember what was refused.
      const isRefused = useNavigationState().value.to !== undefined
      if (isNavigationFailure(failure, NavigationFailureType.duplicated) && !isRefused) {
        rebuild({ query: page.query, hash: page.hash })
      }
    })
    .catch(() => {})
}

/**
 * A link may name a record by another id than its own. The returned function puts the record's own id into the
 * address, unless the user has left the page.
 */
export function useOwnIdInAddress(param: string): (ownId: Id) => void {
  const { name: page, params: opened } = currentPage()
  const state = useNavigationState()
  return async (ownId) => {
    const { name, params, query, hash } = currentPage()
    const id = String(ownId)
    if (name !== page || params[param] !== opened[param] || params[param] === id) return
    if (!(await isStaying())) return
    openWithState(
      { params: { [param]: id }, query, hash },
      { ...state.value, isSameRecord: true },
      { replace: true },
    )
  }
}
