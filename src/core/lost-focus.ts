import { nextTick } from 'vue'
import { isTouch } from '@/core/phone/touch'

/**
 * Whoever works by keys or listens to the screen goes on where they were: what has the focus is remembered
 * with all that it stands in, and when it goes or is off, the nearest one left takes the focus.
 */
let place: readonly Element[] = []
/** The places from which windows were opened. */
const openers = new WeakMap<Element, readonly Element[]>()
/** Whether it showed that it had the focus: after typing browsers would mark what was tapped, too. */
const marks = new WeakMap<Element, boolean>()

/** What says something when it is read aloud; other parents only arrange. */
const parts =
  'a, button, input, textarea, [tabindex], [role], li, ul, ol, form, fieldset, section, article, nav, footer'
/** Where people write. */
export const fields =
  'textarea, [contenteditable], input:not([type=checkbox], [type=radio], [type=range])'

const isOff = (element: Element) =>
  !element.isConnected || element.matches(':disabled, [inert], [inert] *')
const isLost = (active = document.activeElement) =>
  !active || active === document.body || isOff(active)
const standsIn = (active = document.activeElement) => active !== place[0] && place.includes(active!)

/** The focus moves on when its element goes or is disabled, and back when that can take it again. */
const changes = new MutationObserver(() => {
  if (place[0] && isOff(place[0]) !== standsIn()) restoreLostFocus()
})

export function trackFocus(): void {
  const listen = (name: 'focusin' | 'focusout', heard: (event: FocusEvent) => void) =>
    addEventListener(name, heard, { capture: true })
  listen('focusin', ({ target }) => {
    if (!(target instanceof Element)) return
    marks.set(target, target.matches(':focus-visible:not([data-unmarked])'))
    changes.disconnect()
    remember(target)
  })
  listen('focusout', ({ relatedTarget }) => relatedTarget ?? restoreLostFocus())
}

/** When the window goes, the focus returns to where it is now. */
export function returnFocusHere(window: Element): void {
  openers.set(window, document.activeElement === document.body ? [] : place)
}

function remember(element: Element): void {
  const found: (Element | null)[] = []
  for (let at: Element | null = element; at; at = at.parentElement) {
    changes.observe(at, { childList: at !== element, attributeFilter: ['disabled', 'inert'] })
    if (at !== document.body) found.push(at, ...(openers.get(at) ?? []))
    // Whoever deletes one of many goes on with the next.
    if (at.matches('li, [role=listitem]')) {
      found.push(at.nextElementSibling, at.previousElementSibling)
    }
  }
  place = found.filter((one) => one !== null)
}

function nearestLeft(): HTMLElement | undefined {
  const isThere = (element: Element) => !isOff(element) && element.getClientRects().length > 0
  for (const element of place) {
    // So much of a page is told by its title.
    const part = element.matches('.ion-page, ion-app, [role=main]')
      ? [...element.querySelectorAll('h1')].find(isThere)
      : element.matches(parts) && isThere(element) && element
    if (part instanceof HTMLElement) return part
  }
  return undefined
}

let timer: ReturnType<typeof setTimeout> | undefined
/** To the nearest one left, unless somebody knows a better place. */
export function restoreLostFocus(): void {
  clearTimeout(timer)
  timer = setTimeout(() => {
    const [first] = place
    const nearest = (isLost() || standsIn()) && nearestLeft()
    if (!first || !nearest || nearest === document.activeElement) return
    // Somebody has left it by a tap beside it; a phone's keyboard doesn't come back by itself, either.
    if (nearest === first && (isLost() || (isTouch && first.matches(fields)))) return
    focus(nearest)
    // What is only off gets it back.
    if (first.isConnected) remember(first)
  })
}

function focus(element: HTMLElement): void {
  const added: string[] = []
  function add(name: string, value: string) {
    if (element.hasAttribute(name)) return
    element.setAttribute(name, value)
    added.push(name)
  }
  const isMarked = element.tabIndex >= 0 && (marks.get(element) ?? marks.get(place[0]!))
  if (element.tabIndex < 0) add('tabindex', '-1')
  if (!isMarked) add('data-unmarked', '')
  element.addEventListener('blur', () => added.forEach((name) => element.removeAttribute(name)), {
    once: true,
  })
  element.focus({ preventScroll: true })
}

/** For whoever knows a better place than the nearest, as the next question. */
export async function focusInstead(find: () => HTMLElement | null | undefined): Promise<void> {
  await nextTick()
  const element = find()
  if (element && (isLost() || standsIn())) focus(element)
}
