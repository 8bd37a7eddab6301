import { t } from '@/core/texts'
import { ask } from '@/ui/windows/ask'
import { lossGuard } from '@/ui/windows/loss-guard'

/** `lossGuard` in the words of a changed plan. */
export function unsavedGuard(isChanged: () => boolean, close: () => unknown) {
  const text = 'plans.views.PlansMyPlansModify'
  const mayLose = () =>
    ask({
      title: t(`${text}.unsavedTitle`),
      content: t(`${text}.unsavedWindowText`),
      ok: { title: t(`${text}.unsavedButton`), theme: 'danger-dim' },
      cancel: { title: t(`${text}.cancel`) },
    })
  return lossGuard(isChanged, mayLose, close).mayClose
}
