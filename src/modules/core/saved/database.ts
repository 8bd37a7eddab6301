import { accountKey } from '@/core/session/account-key'
import { databaseTable } from '@/core/store/database'

/** What the phone keeps for reading without a network. */
const step = databaseTable('saved', 'lessons', (database) =>
  database.createObjectStore('lessons', { keyPath: 'id' }).createIndex('favoriteId', 'favoriteId'),
)

/** The latest favourites first. Those of the person before stay where the database couldn’t be deleted. */
export async function readAll<T>(): Promise<T[]> {
  const records = await step('readonly', (store) => store.index('favoriteId').getAll())
  return (records as (T & { owner: string })[])
    .filter(({ owner }) => owner === accountKey())
    .reverse()
}

/** All of them or none. Reactive records can't be stored, so plain copies go in. */
export async function write(kept: readonly object[], gone: readonly IDBValidKey[]): Promise<void> {
  const copies = JSON.parse(
    JSON.stringify(kept.map((record) => ({ ...record, owner: accountKey() }))),
  ) as unknown[]
  await step('readwrite', (store) => {
    for (const id of gone) store.delete(id)
    for (const copy of copies) store.put(copy)
    return store.count()
  })
}
