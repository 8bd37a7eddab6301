import { tellFailure } from '@/core/portal/tell-failure'
import { t } from '@/core/texts'
import type { ButtonTheme } from '@/ui/buttons/QvButtonBase.vue'
import { askAndRun } from '@/ui/windows/ask'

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
  await askAndRun({
    title: t(`${text}.title`),
    content: t(`${text}.${content}`),
    ok: { title: t(`${text}.ok`), theme },
    cancel: { title: t(`${text}.cancel`) },
    async run() {
      try {
        await run()
        isDone = true
      } catch (error) {
        tellFailure(error)
      }
    },
  })
  return isDone
}
