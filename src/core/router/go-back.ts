import type { RouteLocation, RouteLocationRaw, Router } from 'vue-router'
import { backButtonQueue, overPage, overWindows } from '@/core/phone/back-button'
import { isWindowOpen } from '@/core/windows/close'
import { currentRouter, markNavigation, openAddress } from './current'

/** Whether "back" leads to a page of the app. */
export function canGoBack(): boolean {
  return Boolean(history.state?.back)
}

/** Whether the user has come back to this page from another one. */
export function isReturn(): boolean {
  return Boolean(history.state?.forward)
}

/** The app called "back", not the user: open windows don't stop it. */
let isFromApp = false

/**
 * Goes back one page. The first page, as one opened by a link, is replaced by `firstPage` instead: "back" must
 * not return to it. A function decides itself.
 */
export function goBack(firstPage: RouteLocationRaw | (() => unknown) = '/'): void {
  markNavigation()
  if (!canGoBack()) {
    if (typeof firstPage === 'function') firstPage()
    else openAddress(firstPage, { replace: true })
    return
  }
  isFromApp = true
  currentRouter().back()
}

/** The visited pages, by their position in the history. */
const visited: RouteLocation[] = []

/** A visited page may have more in its query, as the chosen tab. With another plan in it, it is another page. */
const isSamePage = (page: RouteLocation | undefined, { path, query }: RouteLocation) =>
  page?.path === path && Object.keys(query).every((name) => page.query[name] === query[name])

/**
 * Returns to the page that this one belongs to: goes back if that is one of the two pages before, otherwise
 * replaces this page by it. So "back" doesn't show it again.
 */
export function returnTo(to: RouteLocationRaw): void {
  markNavigation()
  const router = currentRouter()
  const wanted = router.resolve(to)
  const { position = 0 } = history.state ?? {}
  const before = [visited[position - 1], visited[position - 2]]
  const steps = before.findIndex((page) => isSamePage(page, wanted)) + 1
  if (steps === 0) return openAddress(to, { replace: true })
  // The second tap of a double tap.
  if (isFromApp) return
  isFromApp = true
  router.go(-steps)
  // The page may show another part of it.
  if (wanted.hash)
    addEventListener('popstate', () => openAddress(to, { replace: true }), { once: true })
}

/** Like the phone's button, the browser's "back" closes an open window before it leaves the page. */
export function closeWindowOnBrowserBack(router: Router): void {
  const position = () => Number(history.state?.position)
  /** Set while "back" is undone: where the page with the window is in the history. */
  let home: number | undefined
  const goHome = () => home !== undefined && history.go(home - position())
  let correction = 0
  // A page that opens meanwhile ends the history after itself: there is no way home.
  router.afterEach((_to, _from, failure) => {
    if (!failure) home = undefined
  })
  // Called before the router's own listener, which ignores these steps.
  router.options.history.listen((_to, _from, { delta }) => {
    const isFromBrowser = delta !== 0 && !isFromApp
    isFromApp = false
    clearTimeout(correction)
    if (home === undefined) {
      const isOpen = isWindowOpen() || backButtonQueue.has(overWindows)
      router.listening = !(isFromBrowser && isOpen)
      if (router.listening) return
      home = position() - delta
      goHome()
    } else if (position() === home) {
      home = undefined
      // Not before: the window may change the page's address.
      void backButtonQueue.use(overPage)
    } else {
      // A quick second press came in between. More may follow.
      correction = window.setTimeout(goHome, 100)
    }
  })
}

export function followHistory(router: Router): void {
  router.afterEach((to, from, failure) => {
    if (failure) return
    // The first page after a sign-in or sign-out has no "back": the pages before it are closed now.
    if (from.matched.length > 0 && !to.meta.forAnon !== !from.meta.forAnon) {
      router.options.history.replace(to.fullPath, { back: null })
      visited.length = 0
    }
    const { position = 0, back } = history.state ?? {}
    visited[position] = to
    // After a reload only the previous page is known.
    if (back) visited[position - 1] = router.resolve(back)
  })
}
