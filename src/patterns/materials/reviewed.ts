import type { MaterialReviewQuiz } from '@/core/modules/shared-components'

/** What somebody is asked about once it is learnt; `MaterialReview` asks. */
export interface Reviewed {
  quiz: MaterialReviewQuiz | null
  isQuizAvailable: boolean
  feedbackReward: number
  hasUserReceivedFeedbackReward: boolean
}

/** Before the portal has told more. */
export const unreviewed = (): Reviewed => ({
  quiz: null,
  isQuizAvailable: false,
  feedbackReward: 0,
  hasUserReceivedFeedbackReward: false,
})
