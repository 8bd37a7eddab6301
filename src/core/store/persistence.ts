import type { PiniaPluginContext } from 'pinia'
import { getCurrentScope, nextTick, toRaw, watch } from 'vue'
import { afterFirstRender, isFirstRenderDone } from '@/core/first-render'
import { whenIdle } from '@/core/idle'
import { localTable, onFullStorage, readEntry, writeEntry } from './local-table'

/**
 * What survives a restart: one entry of the web view's storage, JSON in Base64, with a field for
 * every store that asks to be kept (`persist`), whole or by some of its fields. Stores come to life
 * when first used, so what a store of a module has kept waits in the record until then.
 */
const storageKey = 'quorvane'

type Plain = Record<string, unknown>

let record: Plain | undefined

function isRecord(value: unknown): value is Plain {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** Newer web views read and write Base64 by themselves, ten times as fast. */
type Bytes = Uint8Array & { toBase64?: () => string }
const { fromBase64 } = Uint8Array as { fromBase64?: (text: string) => Uint8Array }

function encode(value: unknown): string {
  const bytes: Bytes = new TextEncoder().encode(JSON.stringify(value))
  if (bytes.toBase64) return bytes.toBase64()
  const parts: string[] = []
  for (let at = 0; at < bytes.length; at += 8192) {
    // Four times as fast as spreading the bytes, and the screen stands still meanwhile.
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
    // A damaged record counts as none: the user signs in again instead of meeting a dead app.
    return {}
  }
}

function kept(): Plain {
  return (record ??= read())
}

let isWaiting = false
/** Another window has signed in or out: this page stops writing until it has started anew. */
let isOver = false
export const isPageOver = () => isOver

/** Writes the record once for all changes of a moment, after the first screen and when the phone is idle. */
function write(): void {
  if (isWaiting) return
  isWaiting = true
  if (document.hidden) writeNow()
  else void afterFirstRender().then(() => whenIdle(writeNow))
}

/** Stores aren't watched before the first screen: these copy their states into the record until then. */
const unwatched = new Set<() => void>()

/** Where the browser forbids the storage nothing is kept, and nothing fails. */
function writeNow(): void {
  if (isOver || (!isWaiting && unwatched.size === 0)) return
  isWaiting = false
  for (const note of unwatched) note()
  writeEntry(storageKey, () => encode(kept()))
}

/** Stores that hold more than copies of the portal's data (`scope`): they aren't given up for room. */
const lasting = new Set<string>()
/** Stores that aren't kept any more, as the phone's storage is full: they start empty next time. */
const givenUp = new Set<string>()

/** Copies that stand beside the record, read with their stores alone: see `restartSnapshot`. */
export const snapshots = localTable<{ owner: string; state: unknown }>('restart-snapshot', {
  isCopy: true,
})

/** Removes them all, and tells whether there were any. */
function dropSnapshots(): boolean {
  const all = snapshots.all()
  for (const [name] of all) snapshots.remove(name)
  return all.length > 0
}

/** When the phone's storage is full, the largest copy makes room for what somebody writes. */
onFullStorage(() => {
  if (dropSnapshots()) return true
  const sizes = Object.entries(kept())
    .filter(([id]) => !lasting.has(id))
    .map(([id, saved]): [string, number] => [id, JSON.stringify(saved)?.length ?? 0])
  const [id = '', size = 0] = sizes.sort((a, b) => b[1] - a[1])[0] ?? []
  if (size < 1000) return false
  givenUp.add(id)
  delete kept()[id]
  try {
    localStorage.setItem(storageKey, encode(kept()))
  } catch {
    // Still too much: the next largest follows.
  }
  return true
})

// A phone ends an app without a word once it is out of sight: nothing may wait there.
addEventListener('pagehide', writeNow)
document.addEventListener('visibilitychange', writeNow)

const keptToken = () => (kept().auth as { token?: string } | undefined)?.token ?? ''

/**
 * What the storage holds counts from here on. When somebody signed in or out meanwhile, this page starts
 * anew, or it would write the last person's record back.
 */
function rereadRecord(): void {
  const before = keptToken()
  record = undefined
  if (keptToken() === before) return
  isOver = true
  // Reloading takes a moment, or waits for a network: until then the last person's data is hidden.
  document.documentElement.style.display = 'none'
  location.reload()
}

// Another window of the browser has written.
addEventListener('storage', ({ key }) => {
  if (key === storageKey) rereadRecord()
})
// Browsers keep a page that was left, and "back" shows it as it was, whoever has signed in or out since.
addEventListener('pageshow', ({ persisted }) => {
  if (persisted) rereadRecord()
})

/**
 * Records key by key, anything else, lists too, as a whole; what the saved one lacks stays, and so does
 * a record or list that an older version has kept in another form: no screen could show it.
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
  if (options.scope) lasting.add(id)

  const pick = (state = store.$state as Plain): Plain => {
    const fields = persist === true ? Object.keys(state) : persist
    return Object.fromEntries(fields.map((field) => [field, state[field]]))
  }

  const saved = kept()[id]
  if (isRecord(saved)) {
    const wanted = pick()
    // Past Vue (`toRaw`): nobody has read the new store yet, so nobody has to hear of it.
    restore(
      toRaw(store.$state as Plain),
      Object.fromEntries(Object.entries(saved).filter(([field]) => field in wanted)),
    )
  }

  const note = () => {
    if (!givenUp.has(id)) kept()[id] = pick(toRaw(store.$state as Plain))
  }
  const watchState = (immediate: boolean) =>
    watch(
      () => pick(),
      () => {
        note()
        write()
      },
      { deep: true, immediate },
    )
  if (isFirstRenderDone()) {
    watchState(false)
    return
  }
  // Watching a state begins by reading all of it, which would hold up the first screen.
  const scope = getCurrentScope()
  unwatched.add(note)
  void afterFirstRender().then(() => {
    unwatched.delete(note)
    scope?.run(() => watchState(true))
  })
}

/**
 * Drops what is kept of stores that were not used since the start, except those named. It is written at
 * once: whoever signs out and closes the app must leave nothing behind.
 */
export function clearPersisted(except: (id: string) => boolean): void {
  dropSnapshots()
  for (const id of Object.keys(kept())) {
    if (!except(id)) delete kept()[id]
  }
  write()
  void nextTick(writeNow)
}

/** The record as the next start will find it; tests start anew with it. */
export function reopenPersistence(): void {
  writeNow()
  record = undefined
  isOver = false
  givenUp.clear()
}
