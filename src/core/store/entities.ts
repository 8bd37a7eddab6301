import { defineStore } from 'pinia'

export type Id = string | number

/**
 * Records that several screens share, a table a type: the person in a comment is the person of the
 * profile. Kept in memory only.
 */
const useEntities = defineStore('entities', {
  state: () => ({ tables: {} as Record<string, Record<string, object>> }),
})

export interface EntityTable<T extends { id: Id | null }> {
  /** Adds new records and updates known ones; what an answer lacks stays as it was. */
  put(data: Partial<T> | readonly Partial<T>[]): void
  get(id: Id | null | undefined): T | undefined
  all(): T[]
  remove(id: Id): void
}

/** The defaults fill what a record lacks when it is first seen, never later. */
export function entityTable<T extends { id: Id | null }>(
  name: string,
  defaults: () => Omit<T, 'id'>,
): EntityTable<T> {
  const table = () => (useEntities().tables[name] ??= {}) as Record<string, T>
  const read = () => (useEntities().tables[name] ?? {}) as Record<string, T>
  return {
    put(data) {
      for (const record of Array.isArray(data) ? data : [data as Partial<T>]) {
        if (record.id === null || record.id === undefined) continue
        const given = Object.fromEntries(
          Object.entries(record).filter(([, value]) => value !== undefined),
        )
        const key = String(record.id)
        const known = read()[key]
        table()[key] = { ...(known ?? defaults()), ...given } as T
      }
    },
    get: (id) => (id === null || id === undefined ? undefined : read()[String(id)]),
    all: () => Object.values(read()),
    remove: (id) => void delete table()[String(id)],
  }
}
