/** What the phone keeps for reading without a network: one database, one table. */
const name = 'saved'
const table = 'lessons'

function settled<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result))
    request.addEventListener('error', () => reject(request.error))
  })
}

async function open(): Promise<IDBDatabase> {
  const request = indexedDB.open(name, 1)
  request.addEventListener('upgradeneeded', () => {
    const store = request.result.createObjectStore(table, { keyPath: 'id' })
    store.createIndex('favoriteId', 'favoriteId')
  })
  const database = await settled(request)
  // Signing out deletes the database; a step that still reads must not hold it back.
  database.addEventListener('versionchange', () => database.close())
  return database
}

async function step<T>(
  mode: IDBTransactionMode,
  run: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const database = await open()
  try {
    return await settled(run(database.transaction(table, mode).objectStore(table)))
  } finally {
    database.close()
  }
}

/** The latest favourites first. */
export async function readAll<T>(): Promise<T[]> {
  const records = await step('readonly', (store) => store.index('favoriteId').getAll())
  return (records as T[]).reverse()
}

/** Reactive records can't be stored, so a plain copy goes in. */
export function put(record: object): Promise<IDBValidKey> {
  const copy: unknown = JSON.parse(JSON.stringify(record))
  return step('readwrite', (store) => store.put(copy))
}

export function remove(id: IDBValidKey): Promise<undefined> {
  return step('readwrite', (store) => store.delete(id))
}
