import { t } from '@/core/texts'
import { composeMessage, type ComposedMessage } from '@/patterns/composer/compose'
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

type Review = Pick<TaskRating, 'rate' | 'message'>

/**
 * Asks the mentor for a rating and, if wanted, a comment. The comment's window stays until the portal
 * has taken both; without a comment `send` tells its failure itself.
 */
export async function rateTask(
  send: (review: Review) => Promise<unknown>,
  sendAndTell: (review: Review) => Promise<unknown>,
): Promise<void> {
  const rate = await chooseRate()
  if (!rate) return
  const isToComment = await askForComment()
  if (isToComment === undefined) return
  if (!isToComment) return void (await sendAndTell({ rate }))
  await composeMessage({
    title: t(`${text}.rate_the_work_modal_comment`),
    module: 'task',
    accessImages: false,
    accessVideos: false,
    send: ({ text: words, files }: ComposedMessage) =>
      send({ rate, message: { text: words, files: files.map(({ id }) => ({ id })) } }),
  })
}
