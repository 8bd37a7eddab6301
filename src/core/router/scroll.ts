import { shallowRef } from 'vue'
import type { RouteLocationNormalized, RouterScrollBehavior } from 'vue-router'
import { useNavigationState } from './navigation-state'
import { namedParams } from './page-params'

/** The scroll area whose position is restored. */
export const rememberedScrollClass = 'activeContentForSaveScrollPosition'

/** By `pageOf`. */
const offsets = new Map<string, number>()

/** Equal for the tabs of one record. */
export const pageOf = (route: RouteLocationNormalized) =>
  JSON.stringify([route.name, namedParams(route)])

export function saveScrollPosition(page: string, offset: number): void {
  offsets.set(page, offset)
}

/** `QvPage` scrolls here when it opens. */
export const scrollToRestore = shallowRef<{ page: string; offset: number }>()

export function scrollToTop(duration: number): void {
  for (const area of document.querySelectorAll(`.${rememberedScrollClass}`)) {
    void (area as HTMLIonContentElement).scrollToTop?.(duration)
  }
}

/** Restores the position after "back" and "forward", and for `scrollToSavePosition`. */
export const rememberScroll: RouterScrollBehavior = (to, _from, saved) => {
  const page = pageOf(to)
  const isWanted = saved || (useNavigationState().value.scrollToSavePosition && !to.hash)
  const offset = isWanted ? (offsets.get(page) ?? 0) : 0
  scrollToRestore.value = offset ? { page, offset } : undefined
  return false
}

/** Smooth, unless the phone is set to reduce motion. */
export const scrollMotion = (): ScrollBehavior =>
  matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth'
