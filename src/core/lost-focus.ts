import { nextTick } from 'vue'
import { isTouch } from '@/core/phone/touch'

/**
 * For users of keyboards and screen readers: when the focused element is removed or disabled, the nearest
 * remaining one gets the focus. `candidates` holds the focused element, its neighbours and parents, nearest first.
 */
let candidates: readonly Element[] = []
/** The `candidates` from which each window was opened. */
const openers = new WeakMap<Element, readonly Element[]>()
/** Whether an element showed a focus ring: after typing browsers would show one for tapped elements, too. */
const marks = new WeakMap<Element, boolean>()

/** Elements that a screen reader announces. */
const focusTargets =
  'a, button, input, textarea, [tabindex], [role], li, ul, ol, form, fieldset, section, article, nav, footer'
/** Text fields. */
export const fields =
  'textarea, [contenteditable], input:not([type=checkbox], [type=radio], [type=range])'

const isOff = (element: Element) =>
  !element.isConnected || element.matches(':disabled, [inert], [inert] *')
const isLost = (active = document.activeElement) =>
  !active || active === document.body || isOff(active)
/** Whether another candidate has the focus in place of the first. */
const isSubstitute = (active = document.activeElement) =>
  active !== candidates[0] && candidates.includes(active!)

function isInView(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect()
  return bottom >= 0 && top <= innerHeight
}

/** The user has tapped beside the focused element. */
let hasUserLeft = false

/** Moves the focus when its element is removed or disabled, and back when that is enabled again or has only moved. */
const changes = new MutationObserver((records) => {
  const [first] = candidates
  if (!first) return
  const hasMoved = () =>
    records.some(({ removedNodes }) => [...removedNodes].some((node) => node.contains(first)))
  if (isOff(first) !== isSubstitute()) restoreLostFocus()
  // A row that moves has lost the focus, as a chat that goes to the top of its list. If that is out of view, Tab
  // goes on where the row was.
  else if (isLost() && !hasUserLeft && hasMoved() && isInView(first)) focus(first as HTMLElement)
})

export function trackFocus(): void {
  const listen = (name: 'focusin' | 'focusout', handler: (event: FocusEvent) => void) =>
    addEventListener(name, handler, { capture: true })
  listen('focusin', ({ target }) => {
    // `copyText` focuses a field for a moment, also while a closing window gives the focus back.
    if (!(target instanceof Element) || target.matches('textarea[aria-hidden]')) return
    marks.set(target, target.matches(':focus-visible:not([data-unmarked])'))
    changes.disconnect()
    hasUserLeft = false
    remember(target)
  })
  listen('focusout', ({ relatedTarget }) => relatedTarget ?? restoreLostFocus())
}

/** Returns the focus to the current element when `window` closes. */
export function returnFocusHere(window: Element): void {
  // The user has tapped beside an element. One that is gone was in a menu that has opened the window.
  const isLeft = document.activeElement === document.body && candidates[0]?.isConnected
  openers.set(window, isLeft ? [] : candidates)
}

function remember(element: Element): void {
  const found: (Element | null)[] = []
  for (let at: Element | null = element; at; at = at.parentElement) {
    changes.observe(at, { childList: at !== element, attributeFilter: ['disabled', 'inert'] })
    if (at !== document.body) found.push(at, ...(openers.get(at) ?? []))
    // After a deleted row or card the next one gets the focus.
    if (at.matches('li, [role=listitem], article, section, fieldset')) {
      found.push(at.nextElementSibling, at.previousElementSibling)
    }
  }
  candidates = found.filter((neighbour) => neighbour !== null)
}

function nearestVisible(): HTMLElement | undefined {
  const isVisible = (element: Element) => !isOff(element) && element.getClientRects().length > 0
  for (const element of candidates) {
    // For a whole page its title gets the focus.
    const target = element.matches('.ion-page, ion-app, [role=main]')
      ? [...element.querySelectorAll('h1')].find(isVisible)
      : element.matches(focusTargets) && isVisible(element) && element
    if (target instanceof HTMLElement) return target
  }
  return undefined
}

let timer: ReturnType<typeof setTimeout> | undefined
/** Moves a lost focus to the nearest remaining element. */
export function restoreLostFocus(): void {
  clearTimeout(timer)
  timer = setTimeout(() => {
    const [first] = candidates
    const nearest = (isLost() || isSubstitute()) && nearestVisible()
    if (!first || !nearest || nearest === document.activeElement) return
    hasUserLeft = nearest === first && isLost()
    // On phones focusing a field would open the keyboard again.
    if (hasUserLeft || (nearest === first && isTouch && first.matches(fields))) return
    focus(nearest)
    // A disabled element gets the focus back once it is enabled.
    if (first.isConnected) remember(first)
  })
}

/** Without a focus ring, unless a key had led there. */
export function focus(element: HTMLElement, isByKey?: boolean): void {
  const added: string[] = []
  function add(name: string, value: string) {
    if (element.hasAttribute(name)) return
    element.setAttribute(name, value)
    added.push(name)
  }
  // The target of a link, `<a name>`, can't be focused either, whatever its `tabIndex` says.
  const isControl = element.tabIndex >= 0 && !element.matches('a:not([href])')
  const isMarked = isControl && (isByKey ?? marks.get(element) ?? marks.get(candidates[0]!))
  if (!isControl) add('tabindex', '-1')
  if (!isMarked) add('data-unmarked', '')
  element.addEventListener('blur', () => added.forEach((name) => element.removeAttribute(name)), {
    once: true,
  })
  element.focus({ preventScroll: true })
}

/** Moves a lost focus to a better element than the nearest, as to the next question. */
export async function focusInstead(find: () => HTMLElement | null | undefined): Promise<void> {
  await nextTick()
  const element = find()
  if (element && (isLost() || isSubstitute())) focus(element)
}
