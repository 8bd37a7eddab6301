/** What phones take for a double tap: in ms and in px. */
const soon = 300
const near = 24
/** Slow fingers need longer for one. */
const slow = 500

const controls = 'a, button, input, label, [tabindex]'
const controlOf = (part: Element | null) => part?.closest(controls) ?? part
const wordsOf = (part: Element | null) => part?.getAttribute('aria-label') ?? part?.textContent
const isMouse = ({ pointerType }: PointerEvent) => pointerType === 'mouse'

interface Tap {
  press: PointerEvent
  control: Element | null
  hasWorked?: boolean
  /** Its second half has come. */
  isDouble?: boolean
}

/**
 * Many people tap twice. What the first tap has opened may lie under the finger by then: the second
 * isn't meant for it and neither presses it nor takes the focus there. Nor is it for what a fast answer
 * has made of the same button, as "next" under the next question.
 */
export function ignoreSecondTaps(): void {
  let press: PointerEvent | undefined
  let last: Tap | undefined
  let isIgnored = false
  /** When a page or window has come, which takes the focus. */
  let shownAt = -soon

  function isUnmeant(press: PointerEvent, first: Tap): boolean {
    const { timeStamp, clientX: x, clientY: y } = press
    if (Math.hypot(x - first.press.clientX, y - first.press.clientY) >= near) return false
    const under = document.elementFromPoint(first.press.clientX, first.press.clientY)
    const isGone = !first.control?.contains(under)
    const wait = timeStamp - first.press.timeStamp
    if (wait < soon) return isGone || first.hasWorked === true
    // Nobody can have read yet what has just come. Whoever goes back twice finds the same words there.
    const isNew = isMouse(press) || wait < slow || timeStamp - shownAt < soon
    return isGone && isNew && wordsOf(controlOf(under)) !== wordsOf(first.control)
  }

  const listen = <Name extends 'pointerdown' | 'mousedown' | 'click' | 'focusin' | 'input'>(
    name: Name,
    heard: (event: WindowEventMap[Name]) => void,
  ) => addEventListener(name, heard, { capture: true })

  listen('focusin', ({ timeStamp }) => (shownAt = timeStamp))
  // Whoever has written since means the button that lies there now.
  listen('input', () => (last = undefined))
  listen('pointerdown', (event) => {
    press = event
    isIgnored = false
  })
  // Of a finger it comes together with the click. A mouse counts itself what belongs together, and goes
  // on counting while somebody clicks on, who means it.
  listen('mousedown', (event) => {
    if (!press || !(event.target instanceof Element)) return
    const isSecond = !isMouse(press) || (event.detail > 1 && !last?.isDouble)
    isIgnored = isSecond && last !== undefined && isUnmeant(press, last)
    if (isIgnored) {
      event.preventDefault()
      last!.isDouble = true
    } else last = { press, control: controlOf(event.target) }
  })
  listen('click', (event) => {
    // Keys and the app itself press without a count.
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
