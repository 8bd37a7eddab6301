import type {
  RouteLocationNormalizedLoaded,
  RouteLocationRaw,
  RouteRecordRaw,
  Router,
} from 'vue-router'

/** A page's name as it is; of an address its begin, "/pulse" of "/pulse/40?tab=2". */
const keyOf = (page: unknown) => /^\/[^/?#]*/.exec(String(page))?.[0].toLowerCase() ?? page

/**
 * To know the pages of all modules takes a cheap phone a good part of its start, and home leads to those of
 * a few. The router learns a module's when an address or a name asks for one of them. What guards lead to
 * isn't asked for: it is a page of their own module, or one that is always there.
 */
export function addLateRoutes(router: Router, modules: RouteRecordRaw[][]): void {
  const left = new Set(modules)
  const byKey = new Map<unknown, RouteRecordRaw[][]>()
  for (const routes of modules) {
    for (const key of new Set(routes.flatMap(({ path, name }) => [keyOf(path), name]))) {
      byKey.set(key, [...(byKey.get(key) ?? []), routes])
    }
  }
  const learn = (to: RouteLocationRaw) => {
    const page = typeof to === 'string' ? to : 'path' in to ? to.path : 'name' in to && to.name
    for (const routes of byKey.get(keyOf(page)) ?? []) {
      if (left.delete(routes)) for (const route of routes) router.addRoute(route)
    }
  }
  const { resolve, push, replace } = router
  const { history } = router.options
  const { listen } = history
  router.resolve = (to: RouteLocationRaw, from?: RouteLocationNormalizedLoaded) => {
    learn(to)
    return resolve(to, from)
  }
  router.push = (to) => {
    learn(to)
    return push(to)
  }
  router.replace = (to) => {
    learn(to)
    return replace(to)
  }
  // The browser's "back", and the address with which the app starts.
  history.listen = (tell) =>
    listen((to, ...rest) => {
      learn(to)
      tell(to, ...rest)
    })
  learn(history.location)
}
