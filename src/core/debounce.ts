/** A function that waits for a pause; see `debounce`. */
export interface Debounced<Args extends unknown[], Result> {
  (...args: Args): void
  /** Forgets the call that waits. */
  cancel(): void
  /** Makes the call that waits at once and gives its result. */
  flush(): Result | undefined
}

/**
 * Debounce: the last of several quick calls runs when there was no other for `ms` milliseconds: a
 * search once the typing rests, a draft that is saved. A component that goes decides what becomes of
 * the call that waits: `onScopeDispose(search.cancel)`, `onScopeDispose(saveDraft.flush)`.
 */
export function debounce<Args extends unknown[], Result>(
  fn: (...args: Args) => Result,
  ms: number,
): Debounced<Args, Result> {
  let timer: ReturnType<typeof setTimeout> | undefined
  let waiting: Args | undefined

  function cancel() {
    clearTimeout(timer)
    waiting = undefined
  }
  function flush() {
    const args = waiting
    cancel()
    return args && fn(...args)
  }
  function call(...args: Args) {
    cancel()
    waiting = args
    timer = setTimeout(flush, ms)
  }
  return Object.assign(call, { cancel, flush })
}
