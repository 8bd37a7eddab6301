import { readonly, shallowRef, type ShallowRef } from 'vue'
import type { RouteLocationRaw, Router } from 'vue-router'
import { currentRouter, openAddress } from './current'

/**
 * What one page hands to the next outside its address. It stays while that page is rebuilt and is
 * gone once the page is left and after a reload, so an address typed or linked from outside never has
 * it. What the page can't be shown without is sent with `lasts`: it is there again on the way back.
 * Modules add their own names by `declare module '@/core/router/navigation-state'`.
 */
export interface NavigationState {
  /** Names of the page transition, in place of fading. */
  enter?: string
  leave?: string
  speed?: string
  /** The page takes up its scroll position as after "back". */
  scrollToSavePosition?: boolean
  /** The page that a guard kept closed. */
  to?: { fullPath: string; module?: string; state?: NavigationState }
  /** The page of an item opens its comments at once. */
  isOpenComments?: boolean
  /** The address has only changed to the record's own id. */
  isSameRecord?: boolean
  /** The address may be the same: something on the page isn't. */
  hasChanged?: boolean
  /** Proof that the page was opened from inside the app: the password page, signing out. */
  allowed?: boolean
}

const waiting = new Map<number, { state: NavigationState; lasts: boolean; to: string }>()
const current: ShallowRef<NavigationState> = shallowRef({})
/** The browser's history outlives a reload, so keys of an earlier run must not come again. */
let count = Date.now()
let currentKey: number | undefined
/** Of the present page in the browser's history. */
let position = 0

/** A location that brings state along, for `router.push` and for redirects of guards. */
export function withState(
  to: RouteLocationRaw,
  state: NavigationState,
  lasts = false,
): RouteLocationRaw {
  const key = ++count
  waiting.set(key, { state, lasts, to: currentRouter().resolve(to).fullPath })
  const location = typeof to === 'string' ? { path: to, ...splitAddress(to) } : to
  return { ...location, state: { ...location.state, navigationState: key } } as RouteLocationRaw
}

/** What a page was to be given that a guard keeps closed for the moment. */
export const stateMeantFor = (fullPath: string): NavigationState | undefined =>
  [...waiting.values()].filter(({ to }) => to === fullPath).at(-1)?.state

/** Path objects take query and fragment apart, unlike text addresses. */
function splitAddress(address: string): RouteLocationRaw & object {
  const { path, query, hash } = currentRouter().resolve(address)
  return { path, query, hash }
}

export function openWithState(
  to: RouteLocationRaw,
  state: NavigationState,
  { lasts, ...options }: { replace?: boolean; lasts?: boolean } = {},
): void {
  openAddress(withState(to, state, lasts), options)
}

/** What the present page was given. */
export function useNavigationState(): Readonly<ShallowRef<NavigationState>> {
  return readonly(current) as Readonly<ShallowRef<NavigationState>>
}

export function trackNavigationState(router: Router): void {
  router.afterEach((_to, _from, failure) => {
    if (failure) return
    const { navigationState, position: now = 0 } = router.options.history.state
    const key = navigationState as number | undefined
    const isForward = Number(now) > position
    position = Number(now)
    if (key === currentKey) return
    const staysForBack = isForward && currentKey !== undefined && waiting.get(currentKey)?.lasts
    if (currentKey !== undefined && !staysForBack) waiting.delete(currentKey)
    currentKey = key
    current.value = (key !== undefined && waiting.get(key)?.state) || {}
  })
}
