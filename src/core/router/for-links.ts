import type { RouteLocation, RouteLocationRaw, Router } from 'vue-router'
import { currentRouter } from './current'

declare module 'vue-router' {
  interface RouteMeta {
    /**
     * For a page that does something when it opens, as starting a test: the name of the page that links open
     * instead, where the user decides.
     */
    forLinks?: (to: RouteLocation) => string | undefined
  }
}

/** Replaces a page that links may not open (`meta.forLinks`). */
export function forLinks(to: RouteLocationRaw): RouteLocationRaw {
  const page = currentRouter().resolve(to)
  const name = page.meta.forLinks?.(page)
  return name ? { name, params: page.params, query: page.query } : to
}

/** A link has opened the app in a new tab. After a reload the tab has a history. */
const isNewTab = history.state === null

/** Treats the address with which the app starts as a link. */
export function redirectFirstPage(router: Router): void {
  router.beforeEach((to, from) => {
    if (!isNewTab || from.matched.length > 0 || !to.meta.forLinks?.(to)) return true
    return forLinks(to)
  })
}
