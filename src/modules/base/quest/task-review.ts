import { entityTable, type Id } from '@/core/store/entities'
import type { MentorTip, TaskMessage } from '@/patterns/tasks/task'
import { studentKey, type StudentAddress } from './mentor'

/** A student's task in the mentor's view. */
export interface StudentTask {
  id: string
  title: string
  text: string
  mentorTip: MentorTip
  status: { status?: string }
  /** Newest first. */
  messages: TaskMessage[]
}

export interface TaskAddress extends StudentAddress {
  taskId: Id
}

/** Contains the student, as all students of a quest have the same task. */
export const taskKey = (task: TaskAddress) => `${studentKey(task)}/${task.taskId}`

export const studentTasks = entityTable<StudentTask>('quests-mentor-student-task', () => ({
  title: '',
  text: '',
  mentorTip: {},
  status: {},
  messages: [],
}))

export const rates = [
  { value: 'complete', title: 'passed_rate_action_button', color: 'success-500' },
  { value: 'redo', title: 'redo_rate_action_button', color: 'orange-500' },
  { value: 'fail', title: 'fail_rate_action_button', color: 'danger-500' },
] as const
export type Rate = (typeof rates)[number]['value']

export interface TaskRating extends TaskAddress {
  rate: Rate
  message?: { text: string; files: { id: Id }[] }
}
