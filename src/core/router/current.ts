import type { RouteLocationNormalizedLoaded, RouteLocationRaw, Router } from 'vue-router'

/**
 * The router, for code that is no component and that the router itself stands on. Pages and
 * composables use `useRouter`.
 */
let router: Router | undefined

export function setCurrentRouter(used: Router): void {
  router = used
}

export function currentRouter(): Router {
  if (!router) throw new Error('Нет инстанса приложения')
  return router
}

export function currentPage(): RouteLocationNormalizedLoaded {
  return currentRouter().currentRoute.value
}

let departures = 0
/** A link or a push leads to another page, whose code may be long in coming. */
export const markNavigation = (): void => void (departures += 1)

/** Call it before an `await`: the returned function tells whether the user is still on this page. */
export function trackPage(): () => boolean {
  const place = () => `${(history.state as { position?: number } | null)?.position} ${departures}`
  const start = place()
  return () => place() === start
}

/** Opens a page; a refused or overtaken navigation is no error to whoever asked for it. */
export function openAddress(to: RouteLocationRaw, { replace = false } = {}): void {
  const router = currentRouter()
  void (replace ? router.replace(to) : router.push(to)).catch(() => {})
}
