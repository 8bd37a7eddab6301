import type { RouteLocationNormalized, RouteLocationRaw } from 'vue-router'

/**
 * A guard's redirect. After "back" the history is at the refused page already: with another entry after it the
 * next "back" would lead there again.
 */
export function redirectFrom(
  refused: RouteLocationNormalized,
  to: RouteLocationRaw & object,
): RouteLocationRaw {
  const { pathname, search, hash } = location
  const isInHistory = pathname + search + hash === refused.fullPath
  return isInHistory ? { ...to, replace: true } : to
}
