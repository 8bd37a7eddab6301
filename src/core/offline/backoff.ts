/** Runs a failed task again after growing pauses. Calls during a pause share its one retry. */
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
    reset() {
      pause = first
    },
  }
}
