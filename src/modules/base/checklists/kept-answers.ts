import type { ExamAddress } from './store'

/** The draft with the answers that the portal may lack. */
export const answersDraft = ({ userId, examId }: ExamAddress) => `checklist/${userId}/${examId}`

/** The forms that are open, by their drafts: each saves its answers itself. */
export const openForms = new Map<string, () => Promise<unknown>>()
