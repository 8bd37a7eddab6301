import type { Router } from 'vue-router'
import { currentRouter, openAddress } from './current'

/** Whether the app itself has a page behind the present one. */
export function canGoBack(): boolean {
  return Boolean(history.state?.back)
}

/** One page back; on the first page home, or whatever the page does there instead. */
export function goBack(atFirstPage: () => unknown = () => openAddress('/')): void {
  if (canGoBack()) currentRouter().back()
  else atFirstPage()
}

/**
 * The first page after a sign-in or a sign-out has none behind it: the guard would keep it closed, or
 * it was the last person's.
 */
export function startAnewWithSession(router: Router): void {
  router.afterEach((to, from, failure) => {
    const isFirst = from.matched.length > 0 && !to.meta.forAnon !== !from.meta.forAnon
    if (isFirst && !failure) history.replaceState({ ...history.state, back: null }, '')
  })
}
