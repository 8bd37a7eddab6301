import { apiError } from '@/core/portal/api-error'
import { t } from '@/core/texts'
import { askToLeave, unsavedQuestion, useLeaveQuestion } from '@/patterns/forms/leave-question'

const text = 'feedback360.alerts'
/** `name` chooses the text about what would be lost. */
const question = (name: string) => ({
  title: t(`${text}.before_leave_rate.title`),
  content: t(`${text}.${name}.description`),
  leave: t(`${text}.before_leave_rate.ok`),
  stay: t(`${text}.before_leave_rate.cancel`),
})

/** Asks before leaving the page until `isDone`. */
export function askBeforeLeaving(name: string, isDone: () => boolean): void {
  useLeaveQuestion(
    () => !isDone() && !apiError.showErrorPage,
    () => question(name),
  )
}

/** Asks before another question drops an unsaved answer. */
export const askToDropAnswer = () =>
  askToLeave({ ...unsavedQuestion(), content: t(`${text}.before_leave_rate.description`) })
