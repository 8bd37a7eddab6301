import { t } from '@/core/texts'
import { ask } from '@/ui/windows/ask'
import type { CloseGuard } from '@/ui/windows/modal'

/**
 * For a window in which one writes: whichever way it is left, what would be lost is asked about first.
 * `close` runs when nothing has to be kept.
 */
export function unsavedGuard(isChanged: () => boolean, close: () => unknown): CloseGuard {
  const text = 'plans.views.PlansMyPlansModify'
  let isAsking = false
  let isGivenUp = false
  async function leave() {
    if (isAsking) return
    isAsking = true
    isGivenUp = await ask({
      title: t(`${text}.unsavedTitle`),
      content: t(`${text}.unsavedWindowText`),
      ok: { title: t(`${text}.unsavedButton`), theme: 'danger-dim' },
      cancel: { title: t(`${text}.cancel`) },
    })
    isAsking = false
    if (isGivenUp) void close()
  }
  return () => {
    if (isGivenUp || !isChanged()) return true
    void leave()
    return false
  }
}
