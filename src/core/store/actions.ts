import type { PiniaPluginContext, StoreDefinition } from 'pinia'

/** An action of a store, as `useCommentsStore().sendVote`. */
export type StoreAction<Payload = never, Result = unknown> = (payload: Payload) => Promise<Result>

type AnyAction = StoreAction
type StoreLoader = () => Promise<StoreDefinition>

const names = new WeakMap<AnyAction, string>()
const loaders = new Map<string, StoreLoader>()

/** Gives actions names that can be stored, as "comments/sendVote", for `findAction`. */
export function actionNames({ store, options }: PiniaPluginContext): void {
  for (const name of Object.keys(options.actions ?? {})) {
    names.set(store[name as keyof typeof store] as unknown as AnyAction, `${store.$id}/${name}`)
  }
}

export function nameOfAction(action: AnyAction): string | undefined {
  return names.get(action)
}

/** Whether `findAction` finds it after a restart: only then may a write wait for the network. */
export function canBeFound(name: string): boolean {
  return loaders.has(name.split('/')[0]!)
}

/** Registers how stores are loaded. */
export function provideStores(stores: Record<string, StoreLoader>): void {
  for (const [id, load] of Object.entries(stores)) loaders.set(id, load)
}

export async function findAction(name: string): Promise<StoreAction<unknown> | undefined> {
  const [id = '', action = ''] = name.split('/')
  const useStore = await loaders.get(id)?.()
  const found = (useStore?.() as Record<string, unknown> | undefined)?.[action]
  return typeof found === 'function' ? (found as StoreAction<unknown>) : undefined
}
