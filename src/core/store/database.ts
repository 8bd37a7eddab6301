/**
 * One table of the browser's database, for what is too large for its storage: `step` runs one request on
 * it, and rejects where the browser has none or no room.
 */
export function databaseTable(
  name: string,
  table: string,
  create: (database: IDBDatabase) => unknown,
) {
  async function open(): Promise<IDBDatabase> {
    const request = indexedDB.open(name, 1)
    request.addEventListener('upgradeneeded', () => create(request.result))
    const database = await settled(request)
    // Signing out may delete the database; a step that still reads must not hold it back.
    database.addEventListener('versionchange', () => database.close())
    return database
  }

  return async function step<T>(
    mode: IDBTransactionMode,
    run: (store: IDBObjectStore) => IDBRequest<T>,
  ): Promise<T> {
    const database = await open()
    try {
      const transaction = database.transaction(table, mode)
      const request = run(transaction.objectStore(table))
      // A full phone takes the record first, and gives it up at the end.
      await completed(transaction)
      return request.result
    } finally {
      database.close()
    }
  }
}

function completed(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.addEventListener('complete', () => resolve())
    transaction.addEventListener('abort', () => reject(transaction.error))
  })
}

function settled<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result))
    request.addEventListener('error', () => reject(request.error))
  })
}
