import { shallowRef } from 'vue'
import type { RouteLocationNormalized, RouterScrollBehavior } from 'vue-router'
import { focus } from '@/core/lost-focus'
import { useNavigationState } from './navigation-state'
import { namedParams } from './page-params'

/** The scroll area whose position is restored. */
export const rememberedScrollClass = 'activeContentForSaveScrollPosition'

/** Equal for the tabs of one record. */
export const pageOf = (route: RouteLocationNormalized) =>
  JSON.stringify([route.name, namedParams(route)])

/** The page, by `pageOf`, whose scroll areas open at their former positions. */
export const pageToRestore = shallowRef<string>()

export function scrollToTop(duration: number): void {
  for (const area of document.querySelectorAll(`.${rememberedScrollClass}`)) {
    void (area as HTMLIonContentElement).scrollToTop?.(duration)
  }
}

/** Restores the position after "back" and "forward", and for `scrollToSavePosition`. */
export const rememberScroll: RouterScrollBehavior = (to, from, saved) => {
  const page = pageOf(to)
  const isWanted = saved || (useNavigationState().value.scrollToSavePosition && !to.hash)
  // Not when only the tab changes: after "back" each tab is restored when it is first shown.
  if (isWanted || page !== pageOf(from)) pageToRestore.value = isWanted ? page : undefined
  return false
}

/** Smooth, unless the phone is set to reduce motion. */
export const scrollMotion = (): ScrollBehavior =>
  matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth'

/** Scrolls to an element, where Tab and screen readers go on. */
export function leadTo(element: Element | null | undefined, behavior = scrollMotion()): void {
  element?.scrollIntoView({ behavior })
  if (element instanceof HTMLElement) focus(element)
}

/** Scrolls an element to the middle of its row, after the page's layout. */
export function scrollToMiddle(
  row: () => HTMLElement | null,
  selector: string,
  behavior = scrollMotion(),
): void {
  requestAnimationFrame(() =>
    setTimeout(() => {
      const area = row()
      const element = area?.querySelector<HTMLElement>(selector)
      if (!area || !element) return
      const left = element.offsetLeft - area.clientWidth / 2 + element.clientWidth / 2
      area.scrollTo({ left, behavior })
    }),
  )
}
