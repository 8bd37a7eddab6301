import type { MaterialReviewQuiz } from '@/core/modules/offers'
import { entityTable, type Id } from '@/core/store/entities'
import type { TaskMessage, TaskState } from '@/patterns/tasks/task'

/** A task as the one sees it who has to do it. */
export interface TaskRecord {
  id: Id
  status: { status?: TaskState }
  title: string
  wallpaper: string
  /** HTML. */
  text: string
  /** The newest first. */
  messages: TaskMessage[]
  quiz: MaterialReviewQuiz | null
  isQuizAvailable: boolean
  feedbackReward: number
  hasUserReceivedFeedbackReward: boolean
}

export const tasks = entityTable<TaskRecord>('task', () => ({
  status: {},
  title: '',
  wallpaper: '',
  text: '',
  messages: [],
  quiz: null,
  isQuizAvailable: false,
  feedbackReward: 0,
  hasUserReceivedFeedbackReward: false,
}))

export interface TaskAnswer {
  id: Id
  message: { text: string; files: { id: Id }[] }
}
