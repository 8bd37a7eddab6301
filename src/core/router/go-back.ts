import type { RouteLocationRaw, Router } from 'vue-router'
import { backButtonQueue, overPage } from '@/core/phone/back-button'
import { currentRouter, openAddress } from './current'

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
  if (!canGoBack()) {
    if (typeof firstPage === 'function') firstPage()
    else openAddress(firstPage, { replace: true })
    return
  }
  isFromApp = true
  currentRouter().back()
}

/** Replaces this page by another one, or goes back if that is the previous page. */
export function returnTo(to: RouteLocationRaw): void {
  const router = currentRouter()
  const before = String(history.state?.back ?? '')
  const { path, hash } = router.resolve(to)
  if (!before || router.resolve(before).path !== path) return openAddress(to, { replace: true })
  // The second tap of a double tap.
  if (isFromApp) return
  goBack()
  // The previous page may show another part of it.
  if (hash) addEventListener('popstate', () => openAddress(to, { replace: true }), { once: true })
}

/** Like the phone's button, the browser's "back" closes an open window before it leaves the page. */
export function closeWindowOnBrowserBack(router: Router): void {
  let isFromBrowser = false
  router.options.history.listen((_to, _from, { delta }) => {
    isFromBrowser = delta !== 0 && !isFromApp
    isFromApp = false
  })
  router.beforeEach(async () => {
    if (!isFromBrowser) return true
    isFromBrowser = false
    return !(await backButtonQueue.use(overPage))
  })
}

/** The first page after a sign-in or sign-out has no "back": the pages before it are closed now. */
export function clearBackAfterSignIn(router: Router): void {
  router.afterEach((to, from, failure) => {
    const isFirst = from.matched.length > 0 && !to.meta.forAnon !== !from.meta.forAnon
    if (isFirst && !failure) history.replaceState({ ...history.state, back: null }, '')
  })
}
