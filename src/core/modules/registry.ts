import { reportFault } from '@/core/failure'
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

interface Hooks {
  onFirstBoot: []
  onSessionEnd: []
  onHomeData: [answer: Record<string, unknown>, requestedAt: number]
  onHomeRefresh: []
}

/** Tells every module. One that fails doesn't keep the others from hearing it. */
export function notifyModules<Hook extends keyof Hooks>(hook: Hook, ...news: Hooks[Hook]): void {
  for (const module of modules) {
    const listen = module[hook] as ((...news: Hooks[Hook]) => unknown) | undefined
    if (!listen) continue
    void Promise.resolve()
      .then(() => listen(...news))
      .catch(reportFault)
  }
}
