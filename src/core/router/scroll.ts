import { shallowRef } from 'vue'
import type { RouteLocationNormalized, RouterScrollBehavior } from 'vue-router'
import { useNavigationState } from './navigation-state'
import { namedParams } from './page-params'

/** Marks the scroll area whose position a page remembers. */
export const rememberedScrollClass = 'activeContentForSaveScrollPosition'

/** By page, for as long as the app runs. */
const offsets = new Map<string, number>()

/** Each record has a page of its own, whichever of its tabs is in view. */
export const pageOf = (route: RouteLocationNormalized) =>
  JSON.stringify([route.name, namedParams(route)])

export function saveScrollPosition(page: string, offset: number): void {
  offsets.set(page, offset)
}

/** Where a page that was come back to takes up again; the page frame scrolls there. */
export const scrollToRestore = shallowRef<{ page: string; offset: number }>()

/** The page in view goes back to its start, in so many milliseconds. */
export function scrollToTop(duration: number): void {
  for (const area of document.querySelectorAll(`.${rememberedScrollClass}`)) {
    void (area as HTMLIonContentElement).scrollToTop?.(duration)
  }
}

/** After "back" and "forward", and when the way there asks for it and names no other place on the page. */
export const rememberScroll: RouterScrollBehavior = (to, _from, saved) => {
  const page = pageOf(to)
  const isWanted = saved || (useNavigationState().value.scrollToSavePosition && !to.hash)
  const offset = isWanted ? (offsets.get(page) ?? 0) : 0
  scrollToRestore.value = offset ? { page, offset } : undefined
  return false
}

/** How to scroll to what was chosen, unless its reader has asked the phone for less motion. */
export const scrollMotion = (): ScrollBehavior =>
  matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth'
