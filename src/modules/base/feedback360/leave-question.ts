import { apiError } from '@/core/portal/api-error'
import { t } from '@/core/texts'
import { useLeaveQuestion } from '@/patterns/forms/leave-question'

/** Asks before leaving the page until `isDone`. `name` chooses the text about what would be lost. */
export function askBeforeLeaving(name: string, isDone: () => boolean): void {
  const text = 'feedback360.alerts'
  useLeaveQuestion(
    () => !isDone() && !apiError.showErrorPage,
    () => ({
      title: t(`${text}.before_leave_rate.title`),
      content: t(`${text}.${name}.description`),
      leave: t(`${text}.before_leave_rate.ok`),
      stay: t(`${text}.before_leave_rate.cancel`),
    }),
  )
}
