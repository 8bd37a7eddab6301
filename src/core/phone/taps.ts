import { lastWindowOpenedAt } from '@/core/windows/layers'

/**
 * What happens between a finger and a button. The window handles each event of a tap before the page does:
 *
 * 1. `pointerdown`: from now on nothing may move under the finger (`isPressed`). Then a popover closes by a tap
 *    beside it, and a long press opens its menu: both ignore the click that follows (`ignoreNextClick`).
 * 2. `mousedown`, on touch screens together with the click: a tap by mistake is ignored, too (`isMistake`).
 * 3. `click`: ends here if it is ignored. Others reach the button.
 *
 * Other listeners on the window only record taps, in any order.
 */

/** The longest time and distance between the taps of a double tap, in ms and px. */
const soon = 300
const near = 24
/** The same time for slow fingers. */
const slow = 500
/** After this time a press without a click has ended. */
const longest = 600

let press: PointerEvent | undefined
let pressedUntil = 0
let isIgnored = false
/** The last intended tap, and the state of its control before it. */
let last: { press: PointerEvent; control: Element; state: string } | undefined
let clicked: EventTarget[] = []
let clickedAt = -soon
/** When the focus last moved, as it does when a page or window opens. */
let focusedAt = -soon

addEventListener('pointerdown', begin, true)
addEventListener('mousedown', judge, true)
addEventListener('click', end, true)
// The finger scrolls: no click follows.
addEventListener('pointercancel', () => (pressedUntil = 0), true)
addEventListener('focusin', ({ timeStamp }) => (focusedAt = timeStamp), true)

function begin(event: PointerEvent): void {
  press = event
  pressedUntil = performance.now() + longest
  isIgnored = false
}

function judge(event: MouseEvent): void {
  if (!press || !(event.target instanceof Element)) return
  if (isMistake(press, event.detail)) {
    isIgnored = true
    event.preventDefault()
  } else {
    const control = controlOf(event.target)
    last = { press, control, state: stateOf(control) }
  }
}

function end(event: MouseEvent): void {
  pressedUntil = 0
  // `detail` is 0 for clicks by the keyboard and by code.
  if (isIgnored && event.detail > 0) {
    isIgnored = false
    event.preventDefault()
    event.stopImmediatePropagation()
    return
  }
  clicked = event.composedPath()
  clickedAt = performance.now()
  const tap = last
  if (!tap) return
  // A button that was busy has done its work, even if it looks as before when the second tap comes.
  setTimeout(() => {
    if (tap.control.matches('[aria-busy=true]')) tap.state = 'busy'
  })
}

/** The user is tapping: if the page changed now, the tap would hit another element. */
export const isPressed = () => performance.now() < pressedUntil

export async function whenReleased(): Promise<void> {
  while (isPressed()) await new Promise((resolve) => setTimeout(resolve, 50))
}

/** Whether the user has just clicked inside an element: what appears in it now is the result. */
export const isClicked = (element?: Element | null) =>
  performance.now() - clickedAt < soon && clicked.some((target) => target === element)

/** Ignores the click of the current press. */
export const ignoreNextClick = () => void (isIgnored = true)

/** For controls that act without a click, such as sliders: whether the current press has its click ignored. */
export const isClickIgnored = () => isIgnored

/**
 * Many people double-tap buttons. The second tap is a mistake if the first has changed what is under the finger: a
 * page or window has opened, the button now belongs to the next question, or it would take back a like or an
 * answer. So is a tap that meets a window which has opened by itself just before.
 */
function isMistake({ timeStamp, clientX, clientY, pointerType }: PointerEvent, clicks: number) {
  const isMouse = pointerType === 'mouse'
  if (!isMouse && timeStamp - lastWindowOpenedAt() < soon) return true
  // The browser counts the quick clicks of a mouse. From the third on they are intended.
  if (!last || (isMouse && clicks !== 2)) return false
  const { clientX: x, clientY: y } = last.press
  if (Math.hypot(clientX - x, clientY - y) >= near) return false
  const wait = timeStamp - last.press.timeStamp
  const isDouble = isMouse || wait < slow
  const under = document.elementFromPoint(x, y)
  if (last.control.contains(under)) return isDouble && stateOf(last.control) !== last.state
  if (wait < soon) return true
  // The user can't have read a new button yet. The same label is intended, as for "back" twice.
  const isNew = isDouble || timeStamp - focusedAt < soon
  return isNew && labelOf(under && controlOf(under)) !== labelOf(last.control)
}

const controlOf = (element: Element) =>
  element.closest('a, button, input, label, summary, [tabindex]') ?? element
const labelOf = (element: Element | null) =>
  element?.getAttribute('aria-label') ?? element?.textContent

/** What a second tap on the same control would undo: a like, a chosen option, an open section. */
function stateOf(control: Element): string {
  const input = control instanceof HTMLLabelElement ? control.control : control
  const isChecked = input instanceof HTMLInputElement && input.checked
  const isOpen = control.matches('[open] > summary')
  const states = ['aria-pressed', 'aria-expanded', 'aria-selected']
  const words = control.matches('button') && labelOf(control)
  return [isChecked, isOpen, words, ...states.map((name) => control.getAttribute(name))].join()
}
