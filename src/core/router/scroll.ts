import { shallowRef } from 'vue'
import type { RouterScrollBehavior } from 'vue-router'
import { useExtras } from './extras'

/** Marks the scroll area whose position a page remembers. */
export const rememberedScrollClass = 'activeContentForSaveScrollPosition'

/** One position a route name: all lessons share theirs. They live as long as the app runs. */
const offsets = new Map<string, number>()

export function saveScrollPosition(route: unknown, offset: number): void {
  offsets.set(String(route), offset)
}

/** Where a page that was come back to takes up again; the page frame scrolls there. */
export const scrollToRestore = shallowRef<{ route: string; offset: number }>()

/** The page in view goes back to its start, in so many milliseconds. */
export function scrollToTop(duration: number): void {
  for (const area of document.querySelectorAll(`.${rememberedScrollClass}`)) {
    void (area as HTMLIonContentElement).scrollToTop?.(duration)
  }
}

/** After "back" and "forward", and when the way there asks for it. */
export const rememberScroll: RouterScrollBehavior = (to, _from, saved) => {
  const route = String(to.name)
  const isWanted = saved || useExtras().value.scrollToSavePosition
  const offset = isWanted ? (offsets.get(route) ?? 0) : 0
  scrollToRestore.value = offset ? { route, offset } : undefined
  return false
}

/** How to scroll to what was chosen, unless its reader has asked the phone for less motion. */
export const smoothly = (): ScrollBehavior =>
  matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth'
