export interface Debounced<Args extends unknown[], Result> {
  (...args: Args): void
  /** Drops the waiting call. */
  cancel(): void
  /** Runs the waiting call at once and returns its result. */
  flush(): Result | undefined
}

/**
 * Runs the last of several calls after `ms` milliseconds without another one. When its component unmounts,
 * cancel or flush the waiting call: `onScopeDispose(search.cancel)`, `onScopeDispose(saveDraft.flush)`.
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
