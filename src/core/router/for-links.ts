import type { RouteLocation, RouteLocationRaw, Router } from 'vue-router'
import { currentRouter } from './current'

declare module 'vue-router' {
  interface RouteMeta {
    /**
     * For a page that acts on being opened, as one where a test begins: the page where one decides about
     * it. Links lead there; only the app itself opens the other.
     */
    forLinks?: (to: RouteLocation) => string | undefined
  }
}

/** Where a link leads, whoever has written it. */
export function forLinks(to: RouteLocationRaw): RouteLocationRaw {
  const page = currentRouter().resolve(to)
  const name = page.meta.forLinks?.(page)
  return name ? { name, params: page.params, query: page.query } : to
}

/** A link has opened the app in a new tab. After a reload the tab has its history. */
const isNewTab = history.state === null

/** The address with which the app starts is a link, too. */
export function redirectFirstPage(router: Router): void {
  router.beforeEach((to, from) => {
    if (!isNewTab || from.matched.length > 0 || !to.meta.forLinks?.(to)) return true
    return forLinks(to)
  })
}
