import { accountKey } from '@/core/session/account-key'
import { databaseTable } from '@/core/store/database'

/** Materials saved on the phone. */
const transaction = databaseTable('saved', 'lessons', (database) =>
  database.createObjectStore('lessons', { keyPath: 'id' }).createIndex('favoriteId', 'favoriteId'),
)

/** The user's records, the latest favourites first. Another account's may be left in the database. */
export async function readAll<T>(): Promise<T[]> {
  const records = await transaction('readonly', (store) => store.index('favoriteId').getAll())
  return (records as (T & { owner: string })[])
    .filter(({ owner }) => owner === accountKey())
    .reverse()
}

/** Writes in one transaction. Copies the records, as reactive ones can't be stored. */
export async function write(
  records: readonly object[],
  deletedIds: readonly IDBValidKey[],
): Promise<void> {
  const copies = JSON.parse(
    JSON.stringify(records.map((record) => ({ ...record, owner: accountKey() }))),
  ) as unknown[]
  await transaction('readwrite', (store) => {
    for (const id of deletedIds) store.delete(id)
    for (const copy of copies) store.put(copy)
    return store.count()
  })
}
