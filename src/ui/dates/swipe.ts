/** Listeners for `v-on` that call `turn` after a horizontal swipe: 1 forward, -1 back. */
export function swipeListeners(turn: (by: 1 | -1) => void) {
  let from: Touch | undefined
  return {
    touchstart({ touches }: TouchEvent) {
      from = touches.length === 1 ? touches[0] : undefined
    },
    touchend({ changedTouches: [to] }: TouchEvent) {
      if (!from || !to) return
      const [x, y] = [to.clientX - from.clientX, to.clientY - from.clientY]
      if (Math.abs(x) > 40 && Math.abs(x) > 2 * Math.abs(y)) turn(x < 0 ? 1 : -1)
    },
  }
}
