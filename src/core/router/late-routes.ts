import type {
  RouteLocationNormalizedLoaded,
  RouteLocationRaw,
  RouteRecordRaw,
  Router,
} from 'vue-router'

/** A route's name, or the first part of its path: "/pulse" of "/pulse/40?tab=2". */
const keyOf = (page: unknown) => /^\/[^/?#]*/.exec(String(page))?.[0].toLowerCase() ?? page

/**
 * Adds a module's routes when one of them is first opened or resolved: adding all at the start takes a slow
 * phone too long. Redirects of guards don't add routes: they may lead to their own module's pages and to
 * those that are always there.
 */
export function addLateRoutes(router: Router, modules: RouteRecordRaw[][]): void {
  const missing = new Set(modules)
  const byKey = new Map<unknown, RouteRecordRaw[][]>()
  for (const routes of modules) {
    for (const key of new Set(routes.flatMap(({ path, name }) => [keyOf(path), name]))) {
      byKey.set(key, [...(byKey.get(key) ?? []), routes])
    }
  }
  const addRoutesOf = (to: RouteLocationRaw) => {
    const page = typeof to === 'string' ? to : 'path' in to ? to.path : 'name' in to && to.name
    for (const routes of byKey.get(keyOf(page)) ?? []) {
      if (missing.delete(routes)) for (const route of routes) router.addRoute(route)
    }
  }
  const { resolve, push, replace } = router
  const { history } = router.options
  const { listen } = history
  router.resolve = (to: RouteLocationRaw, from?: RouteLocationNormalizedLoaded) => {
    addRoutesOf(to)
    return resolve(to, from)
  }
  router.push = (to) => {
    addRoutesOf(to)
    return push(to)
  }
  router.replace = (to) => {
    addRoutesOf(to)
    return replace(to)
  }
  history.listen = (callback) =>
    listen((to, ...rest) => {
      addRoutesOf(to)
      callback(to, ...rest)
    })
  addRoutesOf(history.location)
}
