import { computed, shallowRef, watch } from 'vue'
import {
  isNavigationFailure,
  NavigationFailureType,
  type RouteLocationNormalized,
  type RouteLocationNormalizedLoaded,
  type RouteLocationRaw,
  type Router,
} from 'vue-router'
import { latest } from '@/core/latest'

/** The router for code outside of components. Components use `useRouter`. */
let router: Router | undefined

export function setCurrentRouter(appRouter: Router): void {
  router = appRouter
  const { push } = router
  // Not for `replace`, by which a page opens its own tabs.
  router.push = (to) => {
    markNavigation()
    return push(to)
  }
  router.beforeEach((to) => void (opening.value = to))
  router.afterEach((_to, _from, failure) => {
    // A cancelled page has made way for a newer one.
    if (!isNavigationFailure(failure, NavigationFailureType.cancelled)) opening.value = undefined
  })
  router.onError((_error, to) => {
    if (to === opening.value) opening.value = undefined
  })
}

/** The page that is opening. Its code may still have to load. */
const opening = shallowRef<RouteLocationNormalized>()
export const isPageOpening = computed(() => opening.value !== undefined)

/** Waits for a page that is opening, then tells whether the user stays on this one. Components use `useIsStaying`. */
export async function isStaying(): Promise<boolean> {
  const page = currentPage()
  while (opening.value) await new Promise((resolve) => watch(opening, resolve, { once: true }))
  return currentPage() === page
}

export function currentRouter(): Router {
  if (!router) throw new Error('Нет инстанса приложения')
  return router
}

export function currentPage(): RouteLocationNormalizedLoaded {
  return currentRouter().currentRoute.value
}

let navigations = 0
/** Another page, or a window of a push, begins to open. Its code may still have to load. */
export const markNavigation = (): void => void (navigations += 1)

/** Call before an `await`; the returned function tells whether the user is still on this page. */
export function trackPage(): () => boolean {
  const place = () => `${(history.state as { position?: number } | null)?.position} ${navigations}`
  const start = place()
  return () => place() === start
}

const openings = latest()

/**
 * The same for a window or picture that opens once its code has loaded: the returned function also tells whether
 * nothing else was tapped that opens so.
 */
export function trackOpening(): () => boolean {
  const isOnPage = trackPage()
  const isNewest = openings.start()
  return () => isOnPage() && isNewest()
}

/** Opens a page. A refused or cancelled navigation is no error. */
export function openAddress(to: RouteLocationRaw, { replace = false } = {}): void {
  const router = currentRouter()
  void (replace ? router.replace(to) : router.push(to)).catch(() => {})
}
