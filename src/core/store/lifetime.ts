import type { PiniaPluginContext, Store } from 'pinia'

declare module 'pinia' {
  export interface DefineStoreOptionsBase<S, Store> {
    /**
     * What the store's content outlives. By default nothing: it is emptied at a change of language,
     * since the portal's texts are in it, and when the session ends. 'language': emptied only with
     * the session. 'session': belongs to the device or the portal, not to the person.
     */
    outlives?: 'language' | 'session'
  }
}

const alive = new Map<string, { store: Store; outlives?: 'language' | 'session' }>()

export function lifetime({ store, options }: PiniaPluginContext): void {
  alive.set(store.$id, { store, outlives: options.outlives })
}

export function isAlive(id: string): boolean {
  return alive.has(id)
}

export function emptyStores(endOf: 'language' | 'session'): void {
  for (const { store, outlives } of alive.values()) {
    if (!outlives || (outlives === 'language' && endOf === 'session')) store.$reset()
  }
}
