import { t } from '@/core/texts'
import { composeMessage } from '@/patterns/composer/compose'
import { showActionSheet } from '@/ui/windows/show-action-sheet'
import { showAlert } from '@/ui/windows/show-alert'
import { rates, type Rate, type TaskRating } from './task-review'

const text = 'quests.views.QuestMentorStudentTask'

function chooseRate(): Promise<Rate | undefined> {
  return new Promise((resolve) => {
    showActionSheet({
      title: t('quests.views.ModalRateTheWork.rate_the_work_header'),
      actions: rates.map(({ value, title, color }) => ({
        title: t(`quests.views.ModalRateTheWork.${title}`),
        style: { '--initial-button-text-color': `var(--qv-color-${color})` },
        onClick: (close) => close(value),
      })),
      onClosed: (answer) => resolve(rates.find(({ value }) => value === answer)?.value),
    })
  })
}

/** Nothing when the question was left without an answer: then the rating isn't sent either. */
function askForComment(): Promise<boolean | undefined> {
  const question = `${text}.alert_leave_comment_to_student`
  return new Promise((resolve) => {
    showAlert({
      title: t(`${question}_header`),
      content: t(`${question}_message`),
      ok: { title: t(`${question}_action_button`) },
      cancel: { title: t(`${question}_cancel_button`) },
      onClosed: (answer) => resolve(answer as boolean | undefined),
    })
  })
}

/** What the mentor thinks of a task; nothing when the mentor changed their mind on the way. */
export async function askForRate(): Promise<{ rate: Rate; isToComment: boolean } | undefined> {
  const rate = await chooseRate()
  const isToComment = rate && (await askForComment())
  return rate && isToComment !== undefined ? { rate, isToComment } : undefined
}

/** The window for the comment stays open until the portal has taken the message. */
export function commentRate(
  draft: string,
  send: (message: TaskRating['message'], kept: { draft: string }) => Promise<unknown>,
) {
  return composeMessage({
    draft,
    title: t(`${text}.rate_the_work_modal_comment`),
    module: 'task',
    accessImages: false,
    accessVideos: false,
    send: ({ text: words, files }, kept) =>
      send({ text: words, files: files.map(({ id }) => ({ id })) }, kept),
  })
}
