import type { RouteLocationRaw, Router } from 'vue-router'
import { backButtonQueue, overPage } from '@/core/phone/back-button'
import { currentRouter, openAddress } from './current'

/** Whether the app itself has a page behind the present one. */
export function canGoBack(): boolean {
  return Boolean(history.state?.back)
}

/** The app itself goes back, whatever lies over the page. */
let isOurs = false

/** One page back; on the first page home, or whatever the page does there instead. */
export function goBack(atFirstPage: () => unknown = () => openAddress('/')): void {
  if (!canGoBack()) return void atFirstPage()
  isOurs = true
  currentRouter().back()
}

/** Leads to a page in place of this one, or back to it where it stands before this one. */
export function returnTo(to: RouteLocationRaw): void {
  const router = currentRouter()
  const before = String(history.state?.back ?? '')
  if (before && router.resolve(before).path === router.resolve(to).path) goBack()
  else openAddress(to, { replace: true })
}

/** The browser's "back" is first for what lies over the page, as the phone's is. */
export function closeWindowOnBrowserBack(router: Router): void {
  let isBrowsers = false
  router.options.history.listen((_to, _from, { delta }) => {
    isBrowsers = delta !== 0 && !isOurs
    isOurs = false
  })
  router.beforeEach(async () => {
    if (!isBrowsers) return true
    isBrowsers = false
    return !(await backButtonQueue.use(overPage))
  })
}

/**
 * The first page after a sign-in or a sign-out has none behind it: the guard would keep it closed, or
 * it was the last person's.
 */
export function clearBackAfterSignIn(router: Router): void {
  router.afterEach((to, from, failure) => {
    const isFirst = from.matched.length > 0 && !to.meta.forAnon !== !from.meta.forAnon
    if (isFirst && !failure) history.replaceState({ ...history.state, back: null }, '')
  })
}
