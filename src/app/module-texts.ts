import type { RouteLocationNormalized, Router } from 'vue-router'
import { addModuleTexts } from '@/core/texts'
import { moduleTexts } from '@/modules/texts'

let ready: Promise<void> | undefined

/**
 * The modules' texts follow behind the first screen: at once for a signed-in person, while the
 * sign-in page is being filled in for anybody else. No page of the app shows before they are there.
 */
export function holdForModuleTexts(router: Router): void {
  const load = () =>
    (ready ??= addModuleTexts(moduleTexts).catch(() => {
      // A page with some bare keys is better than none; the next page tries again.
      ready = undefined
    }))

  const needsThem = ({ meta }: RouteLocationNormalized) =>
    meta.layout !== 'auth-layout' || meta.needsModuleTexts
  // They come side by side with the page's code.
  router.beforeEach((to) => {
    if (needsThem(to)) void load()
  })
  router.beforeResolve(async (to) => {
    if (needsThem(to)) await load()
  })
  router.isReady().then(
    () => setTimeout(load, 1000),
    () => {},
  )
}
