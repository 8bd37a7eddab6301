/**
 * What somebody wrote, one entry of the web view's storage a record: a change writes only its own
 * record, and another window of the browser can't wipe it. What merely copies the portal is kept by
 * `persist` instead, and goes first when the storage is full.
 */
export interface LocalTable<T> {
  get(id: string): T | undefined
  /** By their ids, in the order of these. */
  all(): [id: string, record: T][]
  /** Whether the phone has kept it. */
  put(id: string, record: T): boolean
  /** Whether a record that is there outlives the app. */
  isStored(id: string): boolean
  remove(id: string): void
}

/** What the phone has no room for lasts as long as the app, by its key. */
const unkept = new Map<string, string>()

/** A table of mere copies makes do with the room that is left. */
export function localTable<T>(name: string, { isCopy = false } = {}): LocalTable<T> {
  const prefix = `quorvane.${name}/`
  const get = (id: string) => read(prefix + id) as T | undefined
  return {
    get,
    all() {
      const keys = new Set([...entryKeys(), ...unkept.keys()])
      const own = [...keys].filter((key) => key.startsWith(prefix))
      return own.sort().flatMap((key) => {
        const record = read(key) as T | undefined
        return record === undefined ? [] : [[key.slice(prefix.length), record]]
      })
    },
    put(id, record) {
      const text = JSON.stringify(record)
      const isStored = writeEntry(prefix + id, () => text, !isCopy)
      if (isStored) unkept.delete(prefix + id)
      else if (!isCopy) unkept.set(prefix + id, text)
      return isStored
    },
    isStored: (id) => !unkept.has(prefix + id),
    remove(id) {
      unkept.delete(prefix + id)
      // A forbidden storage holds none.
      if (readEntry(prefix + id)) localStorage.removeItem(prefix + id)
    },
  }
}

function read(key: string): unknown {
  try {
    return JSON.parse(unkept.get(key) ?? (readEntry(key) || 'null')) ?? undefined
  } catch {
    // A damaged entry counts as none.
    return undefined
  }
}

let makeRoom = (): boolean => false

/** Whoever keeps mere copies gives them up when the storage is full; false when there are none. */
export function onFullStorage(free: () => boolean): void {
  makeRoom = free
}

function entryKeys(): string[] {
  try {
    return Object.keys(localStorage)
  } catch {
    return []
  }
}

/** The text of an entry; empty without one, and where the storage is forbidden. */
export function readEntry(key: string): string {
  try {
    return localStorage.getItem(key) ?? ''
  } catch {
    return ''
  }
}

/** Whether the storage has taken it, if need be in place of mere copies. */
export function writeEntry(key: string, text: () => string, makesRoom = true): boolean {
  for (;;) {
    try {
      localStorage.setItem(key, text())
      return true
    } catch {
      if (!makesRoom || !makeRoom()) return false
    }
  }
}
