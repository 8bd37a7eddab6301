import { readonly, shallowRef, type ShallowRef } from 'vue'
import type { RouteLocationRaw, Router } from 'vue-router'
import { currentRouter, openAddress } from './current'

/**
 * Values that one page gives to the next outside its address, so that no link can set them. They are gone
 * when the page is left or reloaded, not when it is rebuilt. Modules add their own names by
 * `declare module '@/core/router/navigation-state'`.
 */
export interface NavigationState {
  /** Names of the page transition, in place of fading. */
  enter?: string
  leave?: string
  speed?: string
  /** Restores the scroll position as after "back". */
  scrollToSavePosition?: boolean
  /** The page that the guard refused. */
  to?: { fullPath: string; module?: string; state?: NavigationState }
  /** Opens the comments of the page's item. */
  isOpenComments?: boolean
  /** Only the id in the address has changed: the page stays. */
  isSameRecord?: boolean
  /** The page's data has changed: the page is rebuilt if it is open, and its lists are loaded again. */
  hasChanged?: boolean
  /** The user opened the page in the app, not by a link: for changing the password, signing out. */
  allowed?: boolean
}

const states = new Map<number, { state: NavigationState; to: string }>()
const current: ShallowRef<NavigationState> = shallowRef({})
/** Starts with the time: the browser's history still holds the keys from before a reload. */
let lastKey = Date.now()
let currentKey: number | undefined

/** A location with state, for `router.push` and redirects of guards. */
export function withState(to: RouteLocationRaw, state: NavigationState): RouteLocationRaw {
  const key = ++lastKey
  states.set(key, { state, to: currentRouter().resolve(to).fullPath })
  const location = typeof to === 'string' ? { path: to, ...splitAddress(to) } : to
  return { ...location, state: { ...location.state, navigationState: key } } as RouteLocationRaw
}

/** The state for a page that the guard is refusing. */
export const stateOfRefused = (fullPath: string): NavigationState | undefined =>
  [...states.values()].filter(({ to }) => to === fullPath).at(-1)?.state

/** A location with a path needs its query and hash as separate fields. */
function splitAddress(address: string): RouteLocationRaw & object {
  const { path, query, hash } = currentRouter().resolve(address)
  return { path, query, hash }
}

export function openWithState(
  to: RouteLocationRaw,
  state: NavigationState,
  options?: { replace?: boolean },
): void {
  openAddress(withState(to, state), options)
}

/** The state of the open page. */
export function useNavigationState(): Readonly<ShallowRef<NavigationState>> {
  return readonly(current) as Readonly<ShallowRef<NavigationState>>
}

export function trackNavigationState(router: Router): void {
  router.afterEach((_to, _from, failure) => {
    if (failure) return
    const key = router.options.history.state.navigationState as number | undefined
    if (key === currentKey) return
    if (currentKey !== undefined) states.delete(currentKey)
    currentKey = key
    current.value = (key !== undefined && states.get(key)?.state) || {}
  })
}
