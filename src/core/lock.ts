/**
 * Runs a step in one window of the browser at a time: they share what the phone keeps, and would do it
 * twice.
 */
export async function withLock(name: string, run: () => Promise<void>): Promise<void> {
  const locks = navigator.locks as LockManager | undefined
  await (locks ? locks.request(name, run) : run())
}

/** The same for what doesn't end with its function: resolves when it is this window's turn, with its end. */
export function acquireLock(name: string): Promise<() => void> {
  return new Promise((begin) => {
    void withLock(name, () => new Promise<void>((end) => begin(end)))
  })
}
