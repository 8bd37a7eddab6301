/**
 * Runs tasks one after the other, whether or not the former one succeeded: writes of the same thing, of
 * which no older answer may come last.
 */
export function inTurn() {
  let last: Promise<unknown> = Promise.resolve()
  return <Result>(run: () => Promise<Result>): Promise<Result> => {
    const current = last.then(run, run)
    last = current.catch(() => {})
    return current
  }
}
