import type { PiniaPluginContext, Store } from 'pinia'

declare module 'pinia' {
  export interface DefineStoreOptionsBase<S, Store> {
    /**
     * When the store is reset: by default when the session ends or the language changes, as it has the portal's
     * texts. 'session': when the session ends. 'device': never.
     */
    scope?: Scope
  }
}

type Scope = 'session' | 'device'

const stores = new Map<string, { store: Store; scope?: Scope }>()

export function lifetime({ store, options }: PiniaPluginContext): void {
  stores.set(store.$id, { store, scope: options.scope })
}

export function isStoreInUse(id: string): boolean {
  return stores.has(id)
}

export function emptyStores(endOf: 'language' | 'session'): void {
  for (const { store, scope } of stores.values()) {
    if (!scope || (scope === 'session' && endOf === 'session')) store.$reset()
  }
}
