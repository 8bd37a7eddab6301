/** For a swipe, in px and px per ms. */
const minDistance = 20
const minSpeed = 0.1

/** Whether a swipe moves the window, not a scroll area inside it. */
function isFree(
  from: EventTarget | null,
  end: Element,
  scrolls = (area: Element) => area.scrollTop > 0,
) {
  let area = from instanceof Element ? from : null
  while (area && area !== end.parentElement) {
    const { overflowY } = getComputedStyle(area)
    if (/auto|scroll/.test(overflowY) && scrolls(area)) return false
    area = area.parentElement
  }
  return true
}

/**
 * Listeners for `v-on` on the draggable part of a window: the window follows the finger down, and `down` and
 * `up` are called after a swipe.
 */
export function pullListeners(down: () => unknown, up?: () => unknown) {
  let from: { x: number; y: number; time: number; mayRise: boolean } | undefined
  let pulled: HTMLElement | null = null

  /** The distance down; 0 for a horizontal move, as of a slider. */
  function distanceDown({ clientX, clientY }: Touch, { x, y }: { x: number; y: number }) {
    return Math.abs(clientX - x) > Math.abs(clientY - y) ? 0 : clientY - y
  }

  function release() {
    const window = pulled
    // A closing window first starts its transition at this place.
    requestAnimationFrame(() =>
      requestAnimationFrame(() => window?.style.removeProperty('transform')),
    )
    window?.style.removeProperty('transition')
    from = undefined
  }

  return {
    touchstart({ touches, timeStamp, currentTarget: part, target }: TouchEvent) {
      from = undefined
      if (touches.length !== 1 || !touches[0] || !(part instanceof HTMLElement)) return
      if (!isFree(target, part)) return
      pulled = part.closest<HTMLElement>('[role$=dialog]')
      const mayRise = isFree(target, part, (area) => area.scrollHeight > area.clientHeight)
      from = { x: touches[0].clientX, y: touches[0].clientY, time: timeStamp, mayRise }
    },
    touchmove({ touches: [finger] }: TouchEvent) {
      if (!from || !finger || !pulled) return
      const distance = Math.max(0, distanceDown(finger, from))
      Object.assign(pulled.style, { transition: 'none', transform: `translateY(${distance}px)` })
    },
    touchend(event: TouchEvent) {
      const [finger] = event.changedTouches
      if (!from || !finger) return
      const distance = distanceDown(finger, from)
      const isSwipe =
        Math.abs(distance) >= minDistance &&
        Math.abs(distance) / (event.timeStamp - from.time) >= minSpeed
      if (isSwipe && distance > 0) {
        // The sheet around a handle has these listeners, too.
        event.stopPropagation()
        down()
      } else if (isSwipe && from.mayRise) up?.()
      release()
    },
    touchcancel: release,
  }
}
