import { t } from '@/core/texts'
import { showConfirm } from '@/ui/windows/show-confirm'
import { lossGuard } from '@/ui/windows/loss-guard'

/** `lossGuard` with the question about unsaved changes of goals and plans. */
export function unsavedGuard(
  form: { readonly isChanged: boolean; readonly isSent: boolean; giveUp: () => void },
  close: () => unknown,
) {
  const text = 'plans.views.PlansMyPlansModify'
  const confirmLoss = () =>
    showConfirm({
      title: t(`${text}.unsavedTitle`),
      content: t(`${text}.unsavedWindowText`),
      ok: { title: t(`${text}.unsavedButton`), theme: 'danger-dim' },
      cancel: { title: t(`${text}.cancel`) },
    })
  const leave = () => {
    form.giveUp()
    close()
  }
  return lossGuard(() => form.isChanged && !form.isSent, confirmLoss, leave).mayClose
}
