import { provideStores } from '@/core/store/actions'
import type { AppModule } from './module'

let modules: readonly AppModule[] = []

/** All modules in their fixed order; the app hands them over once, before anything is shown. */
export function setAppModules(all: readonly AppModule[]): void {
  modules = all
  for (const { stores } of all) if (stores) provideStores(stores)
}

export function appModules(): readonly AppModule[] {
  return modules
}

type Hook = 'onFirstBoot' | 'onFirstBootOnline' | 'onSessionEnd' | 'onNetworkChange'

/** Tells every module. One that fails doesn't keep the others from hearing it. */
export function tellModules(hook: Exclude<Hook, 'onNetworkChange'>): void
export function tellModules(hook: 'onNetworkChange', isOnline: boolean): void
export function tellModules(hook: Hook, isOnline = true): void {
  for (const module of modules) {
    void Promise.resolve()
      .then(() => module[hook]?.(isOnline))
      .catch(() => {})
  }
}
