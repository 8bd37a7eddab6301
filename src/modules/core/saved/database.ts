import { currentOwner } from '@/core/session/owner'
import { databaseTable } from '@/core/store/database'

/** What the phone keeps for reading without a network. */
const step = databaseTable('saved', 'lessons', (database) =>
  database.createObjectStore('lessons', { keyPath: 'id' }).createIndex('favoriteId', 'favoriteId'),
)

/** The latest favourites first. Those of the person before stay where the database couldn’t be deleted. */
export async function readAll<T>(): Promise<T[]> {
  const records = await step('readonly', (store) => store.index('favoriteId').getAll())
  return (records as (T & { owner: string })[])
    .filter(({ owner }) => owner === currentOwner())
    .reverse()
}

/** Reactive records can't be stored, so a plain copy goes in. */
export function put(record: object): Promise<IDBValidKey> {
  const copy: unknown = JSON.parse(JSON.stringify({ ...record, owner: currentOwner() }))
  return step('readwrite', (store) => store.put(copy))
}

export function remove(id: IDBValidKey): Promise<undefined> {
  return step('readwrite', (store) => store.delete(id))
}
