import { sendQuery } from '@/core/offline/send-query'
import { showError } from '@/core/portal/show-error'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import type { ButtonTheme } from '@/ui/buttons/QvButtonBase.vue'
import { confirmAndRun } from '@/ui/windows/show-confirm'
import { usePhotoReportsStore } from './store'
import { discardUploads } from './uploads'

interface Step {
  /** Its words under `photoreports.alerts`. */
  name: string
  theme?: ButtonTheme
  run: () => Promise<unknown>
  content?: string
}

/**
 * Asks before what can't be undone and runs it. The question goes when that has ended, however: what
 * failed is told. True when it was done.
 */
export async function confirmStep({
  name,
  theme = 'primary',
  run,
  content = 'content',
}: Step): Promise<boolean> {
  const text = `photoreports.alerts.${name}`
  let isDone = false
  await confirmAndRun({
    title: t(`${text}.title`),
    content: t(`${text}.${content}`),
    ok: { title: t(`${text}.ok`), theme },
    cancel: { title: t(`${text}.cancel`) },
    async run() {
      try {
        await run()
        isDone = true
      } catch (error) {
        showError(error)
      }
    },
  })
  return isDone
}

/** True once the report is gone, and with it the photos that were still on their way. */
export async function deleteReport(id: Id): Promise<boolean> {
  const isGone = await confirmStep({
    name: 'delete_report',
    theme: 'danger-dim',
    run: () => sendQuery('post', usePhotoReportsStore().deleteReport, id),
  })
  if (isGone) discardUploads(id)
  return isGone
}
