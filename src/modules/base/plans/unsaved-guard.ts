import { t } from '@/core/texts'
import { ask } from '@/ui/windows/ask'
import type { CloseGuard } from '@/ui/windows/modal'

/**
 * For a window in which one writes: its buttons close it at once, whoever turns away from it with the
 * phone's "back" or a tap beside it is asked first. `close` runs when nothing has to be kept.
 */
export function unsavedGuard(isChanged: () => boolean, close: () => unknown): CloseGuard {
  const text = 'plans.views.PlansMyPlansModify'
  async function leave() {
    const leaves = await ask({
      title: t(`${text}.unsavedTitle`),
      content: t(`${text}.unsavedWindowText`),
      ok: { title: t(`${text}.unsavedButton`), theme: 'danger-dim' },
      cancel: { title: t(`${text}.cancel`) },
    })
    if (leaves) void close()
  }
  return ({ closeByButton }) => {
    if (closeByButton || !isChanged()) return true
    void leave()
    return false
  }
}
