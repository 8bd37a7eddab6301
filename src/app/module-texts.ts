import type { RouteLocationNormalized, Router } from 'vue-router'
import { importWithRetry } from '@/core/lazy-component'
import { addTexts, fallbackLanguage, loadLanguage } from '@/core/texts'
import { moduleTexts } from '@/modules/texts'

const loadAll = () =>
  Promise.all([addTexts('home', moduleTexts.home), addTexts('modules', moduleTexts.modules)])

async function textsOf({ path, meta }: RouteLocationNormalized): Promise<void> {
  if (path === '/') await addTexts('home', moduleTexts.home)
  else if (meta.layout !== 'auth-layout' || meta.needsModuleTexts) await loadAll()
}

/** Pages come with their texts as they come with their code, and not without. */
export function holdForModuleTexts(router: Router): void {
  // Side by side with the page's code.
  router.beforeEach((to) => void textsOf(to).catch(() => {}))
  router.beforeResolve((to) => textsOf(to))
}

/**
 * Home and the sign-in page need few texts: the others follow behind them, with the Russian ones for what a
 * language lacks.
 */
export const loadModuleTexts = () =>
  importWithRetry(async () => {
    await loadAll()
    await loadLanguage(fallbackLanguage)
  })
