import { defineStore } from 'pinia'
import { coerceTo, readId } from '@/core/portal/answer'
import { optimisticRecords, type OptimisticRecords } from './optimistic'

export type Id = string | number

/** Compares ids as text: those of the portal are numbers or texts, those of addresses always texts. */
export const sameId = (one: Id | null | undefined, other: Id | null | undefined): boolean =>
  String(one ?? '') === String(other ?? '')

/** Records that several screens share, in memory: the author of a comment is the user of the profile. */
const useEntities = defineStore('entities', {
  state: () => ({ tables: {} as Record<string, Record<string, object>> }),
})

export interface EntityTable<T extends { id: Id | null }> extends Omit<
  OptimisticRecords<T>,
  'withoutOlder'
> {
  /**
   * Adds or updates records. Fields that the answer lacks stay, and so do those that were changed (`change`) after
   * it was requested. Values get the types of the defaults: null is an empty list, "3" a number.
   */
  put(data: Partial<T> | readonly Partial<T>[]): void
  get(id: Id | null | undefined): T | undefined
  all(): T[]
  remove(id: Id): void
}

/** All entity tables and lists with records: an item may be in several. */
export const recordTables = new Set<Pick<EntityTable<{ id: Id | null }>, 'all' | 'change'>>()

/** Gives the fields that the record has the types of the defaults. */
function normalize<T extends object>(record: T, defaults: object): T {
  const fields = Object.entries(defaults).flatMap(([field, example]) => {
    const value = (record as Record<string, unknown>)[field]
    return value === undefined ? [] : [[field, coerceTo<unknown>(example, value)]]
  })
  return { ...record, ...Object.fromEntries(fields) }
}

/** The defaults fill missing fields of new records only. */
export function entityTable<T extends { id: Id | null }>(
  name: string,
  defaults: () => Omit<T, 'id'>,
  /** A change that is answered with 404 removes its record, unless the 404 may be about something else. */
  { keepsMissing = false } = {},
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
  const { withoutOlder, ...optimistic } = optimisticRecords<T>({
    read: get,
    write,
    remove: keepsMissing ? undefined : remove,
  })

  const entities: EntityTable<T> = {
    ...optimistic,
    put(data) {
      for (const record of Array.isArray(data) ? data : [data as Partial<T>]) {
        const id = record?.id
        if (id === null || id === undefined) continue
        write(id, normalize(withoutOlder(id, record), defaults()))
      }
    },
    get,
    all: () => Object.values(read()),
    remove,
  }
  recordTables.add(entities)
  return entities
}

/** The same for a list in a store, whose records are persisted with it. */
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
    /** A newer list, with the changes that were made after it was requested. */
    withChanges: (list: T[]) =>
      list.map((item) => {
        const rest = withoutOlder(item.id!, item)
        return rest === item ? item : { ...item, ...get(item.id), ...rest }
      }),
  }
  recordTables.add(table)
  return table
}
