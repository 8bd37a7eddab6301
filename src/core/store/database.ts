/**
 * Some browsers never answer, and Safari may never begin a step. Whoever wants to read or send something
 * goes on without what is kept.
 */
const patience = 5000

/**
 * Safari keeps a page that was left with the steps it was in: none of the next page's would begin, and a
 * database that was just being created would never open.
 */
const underWay = new Set<IDBTransaction>()
addEventListener('pagehide', ({ persisted }) => {
  if (!persisted) return
  for (const transaction of underWay) {
    try {
      transaction.abort()
    } catch {
      // It is just ending.
    }
    // Even then a creation holds the database until the page hears of its end.
    transaction.db.close()
  }
})

/**
 * One table of the browser's database, for what is too large for its storage: `step` runs one request on
 * it, and rejects where the browser has none or no room.
 */
export function databaseTable(
  name: string,
  table: string,
  create: (database: IDBDatabase) => unknown,
) {
  const open = () =>
    new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open(name, 1)
      request.addEventListener('upgradeneeded', () => {
        const creation = request.transaction!
        underWay.add(creation)
        for (const end of ['success', 'error'])
          request.addEventListener(end, () => underWay.delete(creation))
        create(request.result)
      })
      request.addEventListener('success', () => {
        const database = request.result
        // Signing out may delete the database; a step that still reads must not hold it back.
        database.addEventListener('versionchange', () => database.close())
        resolve(database)
      })
      request.addEventListener('error', () => reject(request.error))
      setTimeout(() => reject(new Error('The database doesn’t answer')), patience)
    })

  return async function step<T>(
    mode: IDBTransactionMode,
    run: (store: IDBObjectStore) => IDBRequest<T>,
  ): Promise<T> {
    const database = await open()
    try {
      const transaction = database.transaction(table, mode)
      const store = transaction.objectStore(table)
      const begun = store.count()
      const request = run(store)
      // A full phone takes the record first, and gives it up at the end.
      await completed(transaction, begun)
      return request.result
    } finally {
      database.close()
    }
  }
}

/** Once it has begun, a large file may take its time. */
function completed(transaction: IDBTransaction, begun: IDBRequest): Promise<void> {
  underWay.add(transaction)
  return new Promise<void>((resolve, reject) => {
    const timer = setTimeout(() => {
      reject(new Error('The database doesn’t begin'))
      transaction.abort()
    }, patience)
    begun.addEventListener('success', () => clearTimeout(timer))
    transaction.addEventListener('complete', () => resolve())
    transaction.addEventListener('abort', () => {
      clearTimeout(timer)
      reject(transaction.error)
    })
  }).finally(() => underWay.delete(transaction))
}
