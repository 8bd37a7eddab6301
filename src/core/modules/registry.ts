import { reportFault } from '@/core/failure'
import { provideStores } from '@/core/store/actions'
import type { AppModule } from './module'

let modules: readonly AppModule[] = []

/** Call it once at the start. */
export function setAppModules(all: readonly AppModule[]): void {
  modules = all
  for (const { stores } of all) if (stores) provideStores(stores)
}

export function appModules(): readonly AppModule[] {
  return modules
}

interface Hooks {
  onFirstBoot: []
  onSessionEnd: []
  onHomeData: [answer: Record<string, unknown>, requestedAt: number]
  onHomeRefresh: []
}

/** Calls a hook of every module. An error in one doesn't stop the others. */
export function notifyModules<Hook extends keyof Hooks>(hook: Hook, ...args: Hooks[Hook]): void {
  for (const module of modules) {
    const run = module[hook] as ((...args: Hooks[Hook]) => unknown) | undefined
    if (!run) continue
    void Promise.resolve()
      .then(() => run(...args))
      .catch(reportFault)
  }
}
