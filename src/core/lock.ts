import { serialQueue } from './serial-queue'

/** Without HTTPS browsers have no locks: then tasks wait only for those of their own window. */
const queues = new Map<string, ReturnType<typeof serialQueue>>()

/** Runs a task in one browser window at a time, as all share the same storage. */
export async function withLock<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const locks = navigator.locks as LockManager | undefined
  if (locks) return locks.request(name, run)
  const queue = queues.get(name) ?? serialQueue()
  queues.set(name, queue)
  return queue(run)
}

/** Resolves when this window has the lock, with a function that releases it. */
export function acquireLock(name: string): Promise<() => void> {
  return new Promise((begin) => {
    void withLock(name, () => new Promise<void>((end) => begin(end)))
  })
}
