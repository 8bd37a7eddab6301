import { sendQuery } from '@/core/offline/send-query'
import { showError } from '@/core/portal/show-error'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import type { ButtonTheme } from '@/ui/buttons/QvButtonBase.vue'
import { confirmAndRun } from '@/ui/windows/show-confirm'
import { usePhotoReportsStore } from './store'
import { discardUploads } from './uploads'

interface Step {
  /** The text key under `photoreports.alerts`. */
  name: string
  theme?: ButtonTheme
  run: () => Promise<unknown>
  content?: string
}

/**
 * Asks, then runs the step. The question closes even after a failure, which is shown. Resolves to
 * whether the step succeeded.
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

/** Asks, then deletes the report and its unfinished uploads. Resolves to whether it was deleted. */
export async function deleteReport(id: Id): Promise<boolean> {
  const isDeleted = await confirmStep({
    name: 'delete_report',
    theme: 'danger-dim',
    run: () => sendQuery('post', usePhotoReportsStore().deleteReport, id),
  })
  if (isDeleted) discardUploads(id)
  return isDeleted
}
