/**
 * Runs a step in one window of the browser at a time: they share what the phone keeps, and would do it
 * twice.
 */
export async function withLock(name: string, run: () => Promise<unknown>): Promise<void> {
  const locks = navigator.locks as LockManager | undefined
  await (locks ? locks.request(name, run) : run())
}

/** Whether a browser window is running this step. */
export async function isLocked(name: string): Promise<boolean> {
  const locks = navigator.locks as LockManager | undefined
  const { held = [] } = (await locks?.query()) ?? {}
  return held.some((lock) => lock.name === name)
}

/** The same for what doesn't end with its function: resolves when it is this window's turn, with its end. */
export function acquireLock(name: string): Promise<() => void> {
  return new Promise((begin) => {
    void withLock(name, () => new Promise<void>((end) => begin(end)))
  })
}
