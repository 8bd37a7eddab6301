import type { Router } from 'vue-router'
import { SilentFailure } from '@/core/failure'
import { readEntry, writeEntry } from '@/core/store/local-table'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'

/**
 * Code that only a new start can bring: a newer app has taken the place of the open one on the server, or
 * the browser doesn't ask again for what the network has lost once. `showError` offers it to whoever has
 * tapped for that code; whoever catches what came by itself stays quiet.
 */
export class ChunkLoadError extends SilentFailure {
  constructor() {
    super('Its code comes with a new start')
  }
}

/** Set until the new start has shown a page: one that fails, too, would begin again for ever. */
const reloadedKey = 'reloaded'
let isUnderWay = false

/** Where a page's code is lost the app reloads by itself, at the page that was asked for. */
export function reloadForPages(router: Router): void {
  router.onError((error, to) => {
    if (
      !(error instanceof ChunkLoadError) ||
      readEntry(reloadedKey) ||
      !writeEntry(reloadedKey, () => '1')
    )
      return
    isUnderWay = true
    const { href } = new URL(router.resolve(to.fullPath).href, location.href)
    if (href === location.href) location.reload()
    else location.assign(href)
  })
  router.afterEach(() => {
    if (readEntry(reloadedKey)) writeEntry(reloadedKey, () => '')
  })
}

/** Anywhere else somebody may be writing, so the app asks before it reloads. */
export function offerReload(): void {
  if (isUnderWay) return
  void showToast({
    id: 'reload',
    message: t('services.reload.message'),
    duration: 15_000,
    buttons: [{ text: t('services.reload.button'), handler: () => location.reload() }],
  })
}
