/** Some browsers never answer. Whoever wants to read or send something goes on without what is kept. */
const patience = 5000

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
      request.addEventListener('upgradeneeded', () => create(request.result))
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
