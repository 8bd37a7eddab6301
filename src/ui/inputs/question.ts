/** A question of a short survey. Its other fields are sent with the answer. */
export interface SurveyQuestion {
  value?: unknown
  [field: string]: unknown
}

/** The question with its answer. */
export type QuestionAnswer = SurveyQuestion & { answered: true }
