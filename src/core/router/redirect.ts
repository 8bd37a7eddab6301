import type { RouteLocationNormalized, RouteLocationRaw } from 'vue-router'
import { currentRouter } from './current'

/**
 * A guard's redirect. After "back" the history is at the refused page already: with another entry after it the
 * next "back" would lead there again.
 */
export function redirectFrom(
  refused: RouteLocationNormalized,
  to: RouteLocationRaw & object,
): RouteLocationRaw {
  const isInHistory = currentRouter().options.history.location === refused.fullPath
  return isInHistory ? { ...to, replace: true } : to
}
