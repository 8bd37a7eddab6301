import { Failure } from '@/core/failure'

/**
 * Some browsers never answer, and Safari may never begin a step. Whoever wants to read or send something
 * goes on without what is kept.
 */
const answerTimeout = 5000

/**
 * Safari keeps a page that was left, with its open steps on the database: they would block those of the next
 * page. These functions give them up as the page is left.
 */
const held = new Set<() => void>()
addEventListener('pagehide', ({ persisted }) => {
  if (!persisted) return
  for (const giveUp of held) {
    try {
      giveUp()
    } catch {
      // It hasn't begun yet, or has ended.
    }
  }
})

/**
 * An iPhone short of memory ends the browser's database while the app is in the background, and the page can't
 * open it again. A new frame can: since then the page reaches the database through this one.
 */
let frame: HTMLIFrameElement | undefined
const databases = () => frame?.contentWindow?.indexedDB ?? indexedDB
function askAnew(): void {
  frame?.remove()
  frame = document.createElement('iframe')
  frame.hidden = true
  document.documentElement.append(frame)
}

/**
 * One table of the browser's database, for what is too large for its storage: `step` runs one request on
 * it, and rejects where the browser has none or no room.
 */
export function databaseTable(
  name: string,
  table: string,
  create: (database: IDBDatabase) => unknown,
) {
  const openBy = (factory: IDBFactory) =>
    new Promise<IDBDatabase>((resolve, reject) => {
      const request = factory.open(name, 1)
      const giveUp = () => {
        request.result.close()
        request.transaction?.abort()
      }
      held.add(giveUp)
      for (const end of ['success', 'error'])
        request.addEventListener(end, () => held.delete(giveUp))
      request.addEventListener('upgradeneeded', () => create(request.result))
      request.addEventListener('success', () => {
        const database = request.result
        // Signing out may delete the database; a step that still reads must not hold it back.
        database.addEventListener('versionchange', () => database.close())
        resolve(database)
      })
      request.addEventListener('error', () => reject(request.error))
      setTimeout(() => reject(new Failure('The database doesn’t answer')), answerTimeout)
    })
  const open = async () => {
    const factory = databases()
    return openBy(factory).catch((error: Error) => {
      if (error.name !== 'UnknownError') throw error
      // Another step may have asked anew already.
      if (factory === databases()) askAnew()
      return openBy(databases())
    })
  }

  return async function step<T>(
    mode: IDBTransactionMode,
    run: (store: IDBObjectStore) => IDBRequest<T>,
  ): Promise<T> {
    const database = await open()
    const transaction = database.transaction(table, mode)
    const giveUp = () => transaction.abort()
    held.add(giveUp)
    try {
      const store = transaction.objectStore(table)
      const begun = store.count()
      const request = run(store)
      // On a full phone the request succeeds and its transaction fails: only the end tells.
      await completed(transaction, begun)
      return request.result
    } finally {
      held.delete(giveUp)
      database.close()
    }
  }
}

/** Once it has begun, a large file may take its time. */
function completed(transaction: IDBTransaction, begun: IDBRequest): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      reject(new Failure('The database doesn’t begin'))
      transaction.abort()
    }, answerTimeout)
    begun.addEventListener('success', () => clearTimeout(timer))
    transaction.addEventListener('complete', () => resolve())
    transaction.addEventListener('abort', () => {
      clearTimeout(timer)
      reject(transaction.error)
    })
  })
}
