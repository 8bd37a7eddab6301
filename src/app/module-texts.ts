import type { RouteLocationNormalized } from 'vue-router'
import { importWithRetry } from '@/core/lazy-component'
import { addTexts, fallbackLanguage, loadLanguage } from '@/core/texts'
import { moduleTexts } from '@/modules/texts'

const loadAll = () =>
  Promise.all([addTexts('home', moduleTexts.home), addTexts('modules', moduleTexts.modules)])

/** Home starts with its own texts, the sign-in pages with the core's; every other page needs all. */
export async function loadPageTexts({ path, meta }: RouteLocationNormalized): Promise<void> {
  if (path === '/') await addTexts('home', moduleTexts.home)
  else if (meta.layout !== 'auth-layout' || meta.needsModuleTexts) await loadAll()
}

/** The rest of the texts, and the Russian ones for those that a language lacks. */
export const loadModuleTexts = () =>
  importWithRetry(async () => {
    await loadAll()
    await loadLanguage(fallbackLanguage)
  })
