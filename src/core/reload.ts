import type { RouteLocationNormalized, Router } from 'vue-router'
import { SilentFailure } from '@/core/failure'
import { readEntry, writeEntry } from '@/core/store/local-table'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'

/**
 * Code that only a reload can load: the server has a newer release, or the browser doesn't request a module
 * again whose import has failed. `showError` offers the reload.
 */
export class ChunkLoadError extends SilentFailure {
  constructor() {
    super('This code needs a reload')
  }
}

/** Set until a page has opened after the reload: if that fails, too, the app doesn't reload for ever. */
const reloadedKey = 'reloaded'
let isReloading = false

/** Reloads the app when the code of a page can't load, and opens that page. */
export function reloadForPages(router: Router): void {
  /** The page chosen last. For an earlier one that was still loading the app doesn't reload. */
  let chosen: RouteLocationNormalized | undefined
  router.beforeEach((to) => void (chosen = to))
  router.onError((error, to) => {
    if (
      to !== chosen ||
      !(error instanceof ChunkLoadError) ||
      readEntry(reloadedKey) ||
      !writeEntry(reloadedKey, () => '1')
    )
      return
    isReloading = true
    const { href } = new URL(router.resolve(to.fullPath).href, location.href)
    if (href === location.href) location.reload()
    else location.assign(href)
  })
  router.afterEach(() => {
    if (readEntry(reloadedKey)) writeEntry(reloadedKey, () => '')
  })
}

/** Asks before a reload, as the user may be writing. */
export function offerReload(): void {
  if (isReloading) return
  void showToast({
    id: 'reload',
    message: t('services.reload.message'),
    duration: 15_000,
    buttons: [{ text: t('services.reload.button'), handler: () => location.reload() }],
  })
}
