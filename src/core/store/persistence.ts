import type { PiniaPluginContext } from 'pinia'
import { getCurrentScope, nextTick, toRaw, watch } from 'vue'
import { afterFirstRender, isFirstRenderDone } from '@/core/first-render'
import { whenIdle } from '@/core/idle'
import { isRecord } from '@/core/is-record'
import { localTable, onFullStorage, readEntry, writeEntry } from './local-table'

/**
 * The persisted state of all stores (`persist`) is one `localStorage` entry: JSON in Base64, with a field for each
 * store. A store reads its field when it is first used; until then the record keeps it.
 */
const storageKey = 'quorvane'

type Plain = Record<string, unknown>

let record: Plain | undefined

/** Newer web views have functions for Base64, ten times as fast. */
type Bytes = Uint8Array & { toBase64?: () => string }
const { fromBase64 } = Uint8Array as { fromBase64?: (text: string) => Uint8Array }

function encode(value: unknown): string {
  const bytes: Bytes = new TextEncoder().encode(JSON.stringify(value))
  if (bytes.toBase64) return bytes.toBase64()
  const parts: string[] = []
  for (let at = 0; at < bytes.length; at += 8192) {
    // Four times as fast as spreading the bytes.
    parts.push(Reflect.apply(String.fromCharCode, null, bytes.subarray(at, at + 8192)))
  }
  return btoa(parts.join(''))
}

function bytesOf(text: string): Uint8Array {
  if (fromBase64) return fromBase64(text)
  const chars = atob(text)
  const bytes = new Uint8Array(chars.length)
  for (let i = 0; i < chars.length; i++) bytes[i] = chars.charCodeAt(i)
  return bytes
}

const decode = (text: string): unknown => JSON.parse(new TextDecoder().decode(bytesOf(text)))

function read(): Plain {
  try {
    const text = readEntry(storageKey)
    const saved = text ? decode(text) : undefined
    return isRecord(saved) ? saved : {}
  } catch {
    // With a damaged record the user signs in again.
    return {}
  }
}

function savedRecord(): Plain {
  return (record ??= read())
}

let isWaiting = false
/** The user has changed in another window: this page writes nothing more until it has reloaded. */
let isOver = false
export const isPageOver = () => isOver

/** Writes the record once for several changes, after the first render and when the phone is idle. */
function write(): void {
  if (isWaiting) return
  isWaiting = true
  if (document.hidden) writeNow()
  else void afterFirstRender().then(() => whenIdle(writeNow))
}

/** Copy the states of stores that aren't watched yet into the record. */
const unwatched = new Set<() => void>()

function writeNow(): void {
  if (isOver || (!isWaiting && unwatched.size === 0)) return
  isWaiting = false
  for (const copyState of unwatched) copyState()
  writeEntry(storageKey, () => encode(savedRecord()))
}

/** Stores with more than copies of the portal's data (`scope`): they aren't deleted to make room. */
const protectedStores = new Set<string>()
/** Stores that aren't persisted any more, as the storage is full. */
const droppedStores = new Set<string>()

/** The entries of `restartSnapshot`. */
export const snapshots = localTable<{ owner: string; state: unknown }>('restart-snapshot', {
  isCopy: true,
})

/** Returns whether there were any. */
function dropSnapshots(): boolean {
  const all = snapshots.all()
  for (const [name] of all) snapshots.remove(name)
  return all.length > 0
}

/** When the storage is full, the largest store with copies makes room for what the user writes. */
onFullStorage(() => {
  if (dropSnapshots()) return true
  const sizes = Object.entries(savedRecord())
    .filter(([id]) => !protectedStores.has(id))
    .map(([id, saved]): [string, number] => [id, JSON.stringify(saved)?.length ?? 0])
  const [id = '', size = 0] = sizes.sort((a, b) => b[1] - a[1])[0] ?? []
  if (size < 1000) return false
  droppedStores.add(id)
  delete savedRecord()[id]
  try {
    localStorage.setItem(storageKey, encode(savedRecord()))
  } catch {
    // Still full: the next largest store follows.
  }
  return true
})

// A phone may end a hidden app without an event.
addEventListener('pagehide', writeNow)
document.addEventListener('visibilitychange', writeNow)

const savedToken = () => (savedRecord().auth as { token?: string } | undefined)?.token ?? ''

/** Rereads the record. If the token has changed, reloads, or this page would overwrite the new user's data. */
function rereadRecord(): void {
  const before = savedToken()
  record = undefined
  if (savedToken() === before) return
  isOver = true
  // Hides the last user's data until the page has reloaded, which may need a network.
  document.documentElement.style.display = 'none'
  location.reload()
}

// Another browser window has written.
addEventListener('storage', ({ key }) => {
  if (key === storageKey) rereadRecord()
})
// "Back" may show a cached page, though the user has changed since.
addEventListener('pageshow', ({ persisted }) => {
  if (persisted) rereadRecord()
})

/**
 * Restores objects key by key, other values and lists as a whole. Values of another type than the state's are
 * ignored: an older version has saved them.
 */
function restore(state: Plain, saved: Plain): void {
  for (const [key, value] of Object.entries(saved)) {
    const present = state[key]
    if (isRecord(present)) {
      if (isRecord(value)) restore(present, value)
    } else if (value !== undefined && (!Array.isArray(present) || Array.isArray(value))) {
      state[key] = value
    }
  }
}

declare module 'pinia' {
  export interface DefineStoreOptionsBase<S, Store> {
    /** Survives a restart: the whole state, or the fields named. */
    persist?: true | (keyof S & string)[]
  }
}

export function persistence({ store, options }: PiniaPluginContext): void {
  const { persist } = options
  if (!persist) return
  const id = store.$id
  if (options.scope) protectedStores.add(id)

  const pick = (state = store.$state as Plain): Plain => {
    const fields = persist === true ? Object.keys(state) : persist
    return Object.fromEntries(fields.map((field) => [field, state[field]]))
  }

  const saved = savedRecord()[id]
  if (isRecord(saved)) {
    const fields = pick()
    // Without Vue's tracking (`toRaw`), as nothing has read the new store yet.
    restore(
      toRaw(store.$state as Plain),
      Object.fromEntries(Object.entries(saved).filter(([field]) => field in fields)),
    )
  }

  const copyState = () => {
    if (!droppedStores.has(id)) savedRecord()[id] = pick(toRaw(store.$state as Plain))
  }
  const watchState = (immediate: boolean) =>
    watch(
      () => pick(),
      () => {
        copyState()
        write()
      },
      { deep: true, immediate },
    )
  if (isFirstRenderDone()) {
    watchState(false)
    return
  }
  // Watching begins by reading the whole state, which would delay the first render.
  const scope = getCurrentScope()
  unwatched.add(copyState)
  void afterFirstRender().then(() => {
    unwatched.delete(copyState)
    scope?.run(() => watchState(true))
  })
}

/** Deletes the state of all other stores. Writes at once, as the app may be closed after sign-out. */
export function clearPersisted(except: (id: string) => boolean): void {
  dropSnapshots()
  for (const id of Object.keys(savedRecord())) {
    if (!except(id)) delete savedRecord()[id]
  }
  write()
  void nextTick(writeNow)
}

/** For tests: as after a restart. */
export function reopenPersistence(): void {
  writeNow()
  record = undefined
  isOver = false
  droppedStores.clear()
}
