/** What phones take for a double tap: in ms and in px. */
const soon = 300
const near = 24

const controls = 'a, button, input, label, [tabindex]'

/**
 * Many people tap twice. What the first tap has opened may lie under the finger by then: the second
 * isn't meant for it and neither presses it nor takes the focus there. Nor is it for what a fast answer
 * has made of the same button, as "next" under the next question.
 */
export function ignoreSecondTaps(): void {
  let finger: PointerEvent | undefined
  let last: { finger: PointerEvent; control: Element; hasWorked?: boolean } | undefined
  let isIgnored = false

  const isSecond = ({ timeStamp, clientX, clientY }: PointerEvent) =>
    last !== undefined &&
    timeStamp - last.finger.timeStamp < soon &&
    Math.hypot(clientX - last.finger.clientX, clientY - last.finger.clientY) < near

  /** Only then can something else have come under the finger. */
  const isGone = ({ finger, control }: NonNullable<typeof last>) =>
    !control.contains(document.elementFromPoint(finger.clientX, finger.clientY))

  const listen = <Name extends 'pointerdown' | 'mousedown' | 'click'>(
    name: Name,
    heard: (event: WindowEventMap[Name]) => void,
  ) => addEventListener(name, heard, { capture: true })

  listen('pointerdown', (event) => {
    finger = event.pointerType === 'touch' ? event : undefined
    isIgnored = false
  })
  // Of a finger it comes together with the click.
  listen('mousedown', (event) => {
    if (!finger || !(event.target instanceof Element)) return
    isIgnored = isSecond(finger) && (last!.hasWorked || isGone(last!))
    if (isIgnored) event.preventDefault()
    else last = { finger, control: event.target.closest(controls) ?? event.target }
  })
  listen('click', (event) => {
    if (!isIgnored) {
      const tap = last
      setTimeout(() => {
        if (tap?.control.matches('[aria-busy=true]')) tap.hasWorked = true
      })
      return
    }
    isIgnored = false
    event.preventDefault()
    event.stopImmediatePropagation()
  })
}
