import { fields } from '@/core/lost-focus'
import { lastWindowOpenedAt } from '@/core/windows/layers'

/** The longest time and distance between the taps of a double tap, in ms and px. */
const soon = 300
const near = 24
/** The same time for slow fingers. */
const slow = 500

const controls = 'a, button, input, label, summary, [tabindex]'
const controlOf = (element: Element | null) => element?.closest(controls) ?? element
const labelOf = (element: Element | null) =>
  element?.getAttribute('aria-label') ?? element?.textContent
/** What a second tap on the same control would undo: a like, a chosen option, an open section. */
function stateOf(control: Element | null) {
  const input = control instanceof HTMLLabelElement ? control.control : control
  const isChecked = input instanceof HTMLInputElement && input.checked
  const isOpen = control?.matches('[open] > summary')
  const states = ['aria-pressed', 'aria-expanded', 'aria-selected']
  const words = control?.matches('button') && labelOf(control)
  return [isChecked, isOpen, words, ...states.map((name) => control?.getAttribute(name))].join()
}
const isMouse = ({ pointerType }: PointerEvent) => pointerType === 'mouse'

interface Tap {
  press: PointerEvent
  control: Element | null
  state: string
  /** The tap has made its button busy. */
  hasWorked?: boolean
  /** The second tap has come. */
  isDouble?: boolean
}

/**
 * Many people double-tap buttons. Ignores the second tap if the first has changed what is under the finger: a
 * page or window has opened, the button now belongs to the next question, or it would take back a like or an
 * answer. Also ignores a tap that meets a window which has opened by itself just before.
 */
export function ignoreSecondTaps(): void {
  let press: PointerEvent | undefined
  let last: Tap | undefined
  let isIgnored = false
  let isJudged = false
  /** When the focus last moved, as it does when a page or window opens. */
  let focusedAt = -soon

  function isUnintended(press: PointerEvent, first: Tap): boolean {
    const { timeStamp, clientX: x, clientY: y } = press
    if (Math.hypot(x - first.press.clientX, y - first.press.clientY) >= near) return false
    const under = document.elementFromPoint(first.press.clientX, first.press.clientY)
    const isGone = !first.control?.contains(under)
    const wait = timeStamp - first.press.timeStamp
    if (wait < soon && (isGone || first.hasWorked)) return true
    // Nobody changes their mind so soon.
    if (!isGone && (isMouse(press) || wait < slow)) return stateOf(first.control) !== first.state
    // The user can't have read a new button yet. The same label is intended, as for "back" twice.
    const isNew = isMouse(press) || wait < slow || timeStamp - focusedAt < soon
    return isGone && isNew && labelOf(controlOf(under)) !== labelOf(first.control)
  }

  const listen = <Name extends 'pointerdown' | 'mousedown' | 'click' | 'focusin' | 'input'>(
    name: Name,
    handler: (event: WindowEventMap[Name]) => void,
  ) => addEventListener(name, handler, { capture: true })

  listen('focusin', ({ timeStamp }) => (focusedAt = timeStamp))
  // After typing a tap is a new one.
  listen('input', ({ target }) => {
    if (target instanceof Element && target.matches(fields)) last = undefined
  })
  // On touch screens `mousedown` comes with the click. For a mouse the browser counts the clicks in `detail`;
  // the third and later ones are intended.
  function judge(event: MouseEvent) {
    if (!press || !(event.target instanceof Element)) return
    isJudged = true
    const isSecond = !isMouse(press) || (event.detail > 1 && !last?.isDouble)
    const isInNewWindow = !isMouse(press) && press.timeStamp - lastWindowOpenedAt() < soon
    const isDouble = isSecond && last !== undefined && isUnintended(press, last)
    isIgnored = isDouble || isInNewWindow
    if (isDouble) last!.isDouble = true
    if (isIgnored) return event.preventDefault()
    const control = controlOf(event.target)
    last = { press, control, state: stateOf(control) }
  }
  listen('pointerdown', (event) => {
    press = event
    isIgnored = isJudged = false
  })
  listen('mousedown', judge)
  listen('click', (event) => {
    // A button that keeps the focus in a text prevents `pointerdown`: no `mousedown` comes.
    if (!isJudged && event.detail > 0) judge(event)
    // `detail` is 0 for clicks by the keyboard and by code.
    if (!isIgnored || event.detail === 0) {
      const tap = last
      setTimeout(() => {
        if (tap?.control?.matches('[aria-busy=true]')) tap.hasWorked = true
      })
      return
    }
    isIgnored = false
    event.preventDefault()
    event.stopImmediatePropagation()
  })
}
