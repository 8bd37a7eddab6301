import { shallowReactive } from 'vue'
import { draftNow } from '@/core/drafts/drafts'
import type { Id } from '@/core/store/entities'
import type { ChecklistAnswerEntry } from './checklist'
import type { ExamAddress } from './store'

/** The draft with the answers that the portal may lack. */
export const answersDraft = ({ userId, examId }: ExamAddress) => `checklist/${userId}/${examId}`

/** Whether these are all that the phone keeps: a photo may have arrived since they were sent. */
export const areAllKept = (exam: ExamAddress, answers: object) =>
  JSON.stringify(draftNow(answersDraft(exam))) === JSON.stringify(answers)

interface OpenForm {
  /** Resolves once the portal has the newest answers. */
  settle: () => Promise<unknown>
  change: (questionId: Id, entry: ChecklistAnswerEntry) => void
  answers: Record<string, ChecklistAnswerEntry>
}

/** The forms that are open, by their drafts: each saves its answers itself. */
export const openForms = shallowReactive(new Map<string, OpenForm>())
