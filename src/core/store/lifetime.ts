import type { PiniaPluginContext, Store } from 'pinia'

declare module 'pinia' {
  export interface DefineStoreOptionsBase<S, Store> {
    /**
     * How long the store keeps its content. By default until the session ends or the language changes, as it
     * holds the portal's texts. 'session': until the session ends. 'device': always.
     */
    scope?: Scope
  }
}

type Scope = 'session' | 'device'

const alive = new Map<string, { store: Store; scope?: Scope }>()

export function lifetime({ store, options }: PiniaPluginContext): void {
  alive.set(store.$id, { store, scope: options.scope })
}

export function isAlive(id: string): boolean {
  return alive.has(id)
}

export function emptyStores(endOf: 'language' | 'session'): void {
  for (const { store, scope } of alive.values()) {
    if (!scope || (scope === 'session' && endOf === 'session')) store.$reset()
  }
}
