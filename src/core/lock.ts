/** Runs a task in one browser window at a time, as all share the same storage. */
export async function withLock(name: string, run: () => Promise<unknown>): Promise<void> {
  const locks = navigator.locks as LockManager | undefined
  await (locks ? locks.request(name, run) : run())
}

/** Resolves when this window has the lock, with a function that releases it. */
export function acquireLock(name: string): Promise<() => void> {
  return new Promise((begin) => {
    void withLock(name, () => new Promise<void>((end) => begin(end)))
  })
}
