import { shallowReactive } from 'vue'
import { draftNow } from '@/core/drafts/drafts'
import type { Id } from '@/core/store/entities'
import type { ChecklistAnswerEntry } from './checklist'
import type { ExamAddress } from './store'

/** The name of the draft with unsaved answers. */
export const answersDraft = ({ userId, examId }: ExamAddress) => `checklist/${userId}/${examId}`

/** Whether the draft still equals the sent answers: a photo may have been added meanwhile. */
export const isDraftUnchanged = (exam: ExamAddress, answers: object) =>
  JSON.stringify(draftNow(answersDraft(exam))) === JSON.stringify(answers)

interface OpenForm {
  /** Resolves when all answers are saved. */
  settle: () => Promise<unknown>
  change: (questionId: Id, entry: ChecklistAnswerEntry) => void
  answers: Record<string, ChecklistAnswerEntry>
}

/** Open forms by draft name. An open form saves its answers itself. */
export const openForms = shallowReactive(new Map<string, OpenForm>())
