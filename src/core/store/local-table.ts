/**
 * Stores what the user wrote, each record in a `localStorage` entry of its own, so that browser windows don't
 * overwrite each other's records. Copies of the portal's data are persisted instead (`persist`): they are deleted
 * first when the storage is full.
 */
interface LocalTable<T> {
  get(id: string): T | undefined
  /** Sorted by id. */
  all(): [id: string, record: T][]
  /** Returns whether the phone has stored it. */
  put(id: string, record: T): boolean
  /** Whether a record outlives the app. */
  isStored(id: string): boolean
  remove(id: string): void
}

/** Entries for which the phone has no room: they last as long as the app. */
const unstored = new Map<string, string>()

/** A table of copies deletes nothing else to make room. */
export function localTable<T>(name: string, { isCopy = false } = {}): LocalTable<T> {
  const prefix = `quorvane.${name}/`
  const get = (id: string) => read(prefix + id) as T | undefined
  return {
    get,
    all() {
      const keys = new Set([...entryKeys(), ...unstored.keys()])
      const own = [...keys].filter((key) => key.startsWith(prefix))
      return own.sort().flatMap((key) => {
        const record = read(key) as T | undefined
        return record === undefined ? [] : [[key.slice(prefix.length), record]]
      })
    },
    put(id, record) {
      const text = JSON.stringify(record)
      const isStored = writeEntry(prefix + id, () => text, !isCopy)
      if (isStored) unstored.delete(prefix + id)
      else if (!isCopy) unstored.set(prefix + id, text)
      return isStored
    },
    isStored: (id) => !unstored.has(prefix + id),
    remove(id) {
      unstored.delete(prefix + id)
      // `localStorage` itself may be forbidden.
      if (readEntry(prefix + id)) localStorage.removeItem(prefix + id)
    },
  }
}

function read(key: string): unknown {
  try {
    return JSON.parse(unstored.get(key) ?? (readEntry(key) || 'null')) ?? undefined
  } catch {
    // A damaged entry counts as none.
    return undefined
  }
}

let makeRoom = (): boolean => false

/** `free` deletes copies when the storage is full, and returns false when there are none left. */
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

/** The text of an entry; empty if there is none or the storage is forbidden. */
export function readEntry(key: string): string {
  try {
    return localStorage.getItem(key) ?? ''
  } catch {
    return ''
  }
}

/** Returns whether it is stored. If necessary, copies make room for it. */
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
