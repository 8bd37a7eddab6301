import { Failure } from '@/core/failure'

/** Some browsers never answer, and Safari may never begin a transaction: then the request fails. */
const answerTimeout = 5000

/**
 * Functions that abort the open requests when the page is left. Safari caches the page with its transactions,
 * which would block those of the next page.
 */
const openRequests = new Set<() => void>()
addEventListener('pagehide', ({ persisted }) => {
  if (!persisted) return
  for (const abort of openRequests) {
    try {
      abort()
    } catch {
      // It hasn't started yet, or has ended.
    }
  }
})

/**
 * An iPhone short of memory ends the browser's database while the app is in the background. The page can't open it
 * again, but a new frame can.
 */
let frame: HTMLIFrameElement | undefined
const databases = () => frame?.contentWindow?.indexedDB ?? indexedDB
function replaceFrame(): void {
  frame?.remove()
  frame = document.createElement('iframe')
  frame.hidden = true
  document.documentElement.append(frame)
}

/**
 * A table of the browser's database, for data that is too large for `localStorage`. The function returned runs one
 * request, and rejects if there is no database or no room.
 */
export function databaseTable(
  name: string,
  table: string,
  create: (database: IDBDatabase) => unknown,
) {
  const openBy = (factory: IDBFactory) =>
    new Promise<IDBDatabase>((resolve, reject) => {
      const request = factory.open(name, 1)
      const abort = () => {
        request.result.close()
        request.transaction?.abort()
      }
      openRequests.add(abort)
      for (const end of ['success', 'error'])
        request.addEventListener(end, () => openRequests.delete(abort))
      request.addEventListener('upgradeneeded', () => create(request.result))
      request.addEventListener('success', () => {
        const database = request.result
        // An open connection would block the deletion of the database at sign-out.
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
      // Another request may have replaced the frame already.
      if (factory === databases()) replaceFrame()
      return openBy(databases())
    })
  }

  return async function runRequest<T>(
    mode: IDBTransactionMode,
    run: (store: IDBObjectStore) => IDBRequest<T>,
  ): Promise<T> {
    const database = await open()
    const transaction = database.transaction(table, mode)
    const abort = () => transaction.abort()
    openRequests.add(abort)
    try {
      const store = transaction.objectStore(table)
      const started = store.count()
      const request = run(store)
      // On a full phone the request succeeds and its transaction fails: only the end tells.
      await completed(transaction, started)
      return request.result
    } finally {
      openRequests.delete(abort)
      database.close()
    }
  }
}

/** The time limit is for the start only: a large file may take longer. */
function completed(transaction: IDBTransaction, started: IDBRequest): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      reject(new Failure('The transaction doesn’t start'))
      transaction.abort()
    }, answerTimeout)
    started.addEventListener('success', () => clearTimeout(timer))
    transaction.addEventListener('complete', () => resolve())
    transaction.addEventListener('abort', () => {
      clearTimeout(timer)
      reject(transaction.error)
    })
  })
}
