/**
 * Backoff: what failed is tried again after a pause, a longer one each time. However many ask for it
 * meanwhile, there is one try for all.
 */
export function backoff({ first, longest }: { first: number; longest: number }) {
  let pause = first
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    again(run: () => unknown): void {
      if (timer) return
      timer = setTimeout(() => {
        timer = undefined
        run()
      }, pause)
      pause = Math.min(pause * 2, longest)
    },
    stop() {
      clearTimeout(timer)
      timer = undefined
    },
    /** The next pause is a short one again. */
    reset() {
      pause = first
    },
  }
}
