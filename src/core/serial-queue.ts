/**
 * Runs tasks one after the other, whether or not the former one succeeded: writes of the same thing, of
 * which no older answer may come last.
 */
export function serialQueue() {
  let last: Promise<unknown> = Promise.resolve()
  return <Result>(run: () => Promise<Result>): Promise<Result> => {
    const current = last.then(run, run)
    last = current.catch(() => {})
    return current
  }
}

/**
 * Coalesces calls: one run at a time, and however many ask for it meanwhile, one more after it. Everybody
 * gets the first run that has begun since they asked, so it knows of their change.
 */
export function coalesce<Result>(run: () => Promise<Result>): () => Promise<Result> {
  let current: Promise<Result> | undefined
  let next: Promise<Result> | undefined

  function start(): Promise<Result> {
    next = undefined
    const mine = (current = run())
    const end = () => void (current === mine && (current = undefined))
    mine.then(end, end)
    return mine
  }
  return () => next ?? (current ? (next = current.then(start, start)) : start())
}
