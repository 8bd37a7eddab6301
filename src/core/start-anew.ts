import type { Router } from 'vue-router'
import { CanceledError } from '@/core/portal/http'
import { readEntry, writeEntry } from '@/core/store/local-table'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'

/** The page that is on its way to the screen. */
let nextPage: string | undefined
let isUnderWay = false

/** Set until the new start has shown a page: one that fails, too, would begin again for ever. */
const mark = 'started-anew'

export function followNextPage(router: Router): void {
  router.beforeEach((to) => void (nextPage = router.resolve(to.fullPath).href))
  router.onError(() => void (nextPage = undefined))
  router.afterEach(() => {
    nextPage = undefined
    if (readEntry(mark)) writeEntry(mark, () => '')
  })
}

/**
 * For code that only a new start can bring: a newer app has taken the place of the open one on the server, or
 * the browser doesn't ask again for what the network has lost once. Whoever is on the way to a page goes on
 * there. Anybody else may be writing: they are offered it. The error is quiet, as all is said.
 */
export function startAnew(): CanceledError {
  if (nextPage && !readEntry(mark)) {
    isUnderWay = true
    writeEntry(mark, () => '1')
    const { href } = new URL(nextPage, location.href)
    if (href === location.href) location.reload()
    else location.assign(href)
  } else if (!isUnderWay) {
    void showToast({
      id: 'start-anew',
      message: t('services.start_anew.message'),
      duration: 15_000,
      buttons: [{ text: t('services.start_anew.start'), handler: () => location.reload() }],
    })
  }
  return new CanceledError('Its code comes with a new start')
}
