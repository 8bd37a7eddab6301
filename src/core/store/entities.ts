import { defineStore } from 'pinia'
import { coerceTo, readId } from '@/core/portal/answer'
import { optimisticRecords, type OptimisticRecords } from './optimistic'

export type Id = string | number

/** Whatever comes from the portal tells an id in one form, an address always as text. */
export const sameId = (one: Id | null | undefined, other: Id | null | undefined): boolean =>
  String(one ?? '') === String(other ?? '')

/**
 * Records that several screens share, a table a type: the person in a comment is the person of the
 * profile. Kept in memory only.
 */
const useEntities = defineStore('entities', {
  state: () => ({ tables: {} as Record<string, Record<string, object>> }),
})

export interface EntityTable<T extends { id: Id | null }> extends Pick<
  OptimisticRecords<T>,
  'change'
> {
  /**
   * Adds what the portal tells of new records and brings known ones up to date; what an answer lacks
   * stays as it was, and so does what was changed (`change`) after the answer was asked for. What the
   * portal sends in another form takes that of the defaults: null is an empty list, "3" a number.
   */
  put(data: Partial<T> | readonly Partial<T>[]): void
  get(id: Id | null | undefined): T | undefined
  all(): T[]
  remove(id: Id): void
}

/** Every table, and whatever else keeps records: one thing may stand in several. */
export const recordPlaces = new Set<Pick<EntityTable<{ id: Id | null }>, 'all' | 'change'>>()

/** Only of what the record has: the rest stays as it was. */
function inForm<T extends object>(record: T, defaults: object): T {
  const formed = Object.entries(defaults).flatMap(([field, example]) => {
    const value = (record as Record<string, unknown>)[field]
    return value === undefined ? [] : [[field, coerceTo<unknown>(example, value)]]
  })
  return { ...record, ...Object.fromEntries(formed) }
}

/** The defaults fill what a record lacks when it is first seen, never later. */
export function entityTable<T extends { id: Id | null }>(
  name: string,
  defaults: () => Omit<T, 'id'>,
  /** What the portal answers with 404 to a change leaves the table, unless the change may be unknown itself. */
  { remains = false } = {},
): EntityTable<T> {
  const table = () => (useEntities().tables[name] ??= {}) as Record<string, T>
  const read = () => (useEntities().tables[name] ?? {}) as Record<string, T>
  const write = (id: Id, record: Partial<T>) => {
    const filled = Object.fromEntries(
      Object.entries(record).filter(([, value]) => value !== undefined),
    )
    const cached = read()[String(id)]
    table()[String(id)] = { ...(cached ?? defaults()), ...filled, id: readId(id) } as T
  }
  const get = (id: Id | null | undefined) =>
    id === null || id === undefined ? undefined : read()[String(id)]
  const remove = (id: Id) => void delete table()[String(id)]
  const optimistic = optimisticRecords<T>({
    read: get,
    write,
    remove: remains ? undefined : remove,
  })

  const entities: EntityTable<T> = {
    change: optimistic.change,
    put(data) {
      for (const record of Array.isArray(data) ? data : [data as Partial<T>]) {
        const id = record?.id
        if (id === null || id === undefined) continue
        write(id, inForm(optimistic.withoutOlder(id, record), defaults()))
      }
    },
    get,
    all: () => Object.values(read()),
    remove,
  }
  recordPlaces.add(entities)
  return entities
}

/** The same over a list that a store keeps, for cards that survive a restart with it. */
export function listTable<T extends { id: Id | null }>(items: () => T[]) {
  const get = (id: Id | null) => items().find((item) => sameId(item.id, id))
  const { change, withoutOlder } = optimisticRecords<T>({
    read: get,
    write: (id, patch) => void Object.assign(get(id) ?? {}, patch),
    remove(id) {
      const place = items().findIndex((item) => sameId(item.id, id))
      if (place !== -1) items().splice(place, 1)
    },
  })
  const table = {
    change,
    all: items,
    /** A newer list, with what was changed after it was asked for. */
    renewed: (list: T[]) =>
      list.map((item) => {
        const rest = withoutOlder(item.id!, item)
        return rest === item ? item : { ...item, ...get(item.id), ...rest }
      }),
  }
  recordPlaces.add(table)
  return table
}
