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

/** Undefined if the user closed the question: then the rating isn't sent. */
function askForComment(): Promise<boolean | undefined> {
  const question = `${text}.alert_leave_comment_to_student`
  return new Promise((resolve) => {
    showAlert({
      title: t(`${question}_header`),
      content: t(`${question}_message`),
      ok: { title: t(`${question}_action_button`) },
      cancel: { title: t(`${question}_cancel_button`) },
      disableBackdropClose: true,
      onClosed: (answer) => resolve(answer as boolean | undefined),
    })
  })
}

/** Undefined if the mentor cancelled. */
export async function askForRate(): Promise<{ rate: Rate; withComment: boolean } | undefined> {
  const rate = await chooseRate()
  const withComment = rate && (await askForComment())
  return rate && withComment !== undefined ? { rate, withComment } : undefined
}

/** The comment's window stays open until the comment is sent. */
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
    send: (message, kept) =>
      send({ text: message.text, files: message.files.map(({ id }) => ({ id })) }, kept),
  })
}
