import type { MaterialReviewQuiz } from '@/core/modules/shared-components'

/** A material that the user may review when it is finished, by `MaterialReview`. */
export interface Reviewed {
  quiz: MaterialReviewQuiz | null
  isQuizAvailable: boolean
  feedbackReward: number
  hasUserReceivedFeedbackReward: boolean
}

/** Defaults of these fields. */
export const unreviewed = (): Reviewed => ({
  quiz: null,
  isQuizAvailable: false,
  feedbackReward: 0,
  hasUserReceivedFeedbackReward: false,
})
