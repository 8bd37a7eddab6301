/** A question of a short survey; whatever else it holds travels with its answer. */
export interface SurveyQuestion {
  value?: unknown
  [field: string]: unknown
}

/** The question with its answer. */
export type QuestionAnswer = SurveyQuestion & { answered: true }
