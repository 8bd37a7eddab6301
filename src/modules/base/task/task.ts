import { entityTable, type Id } from '@/core/store/entities'
import { unreviewed, type Reviewed } from '@/patterns/materials/reviewed'
import type { TaskMessage, TaskState } from '@/patterns/tasks/task'

export interface TaskRecord extends Reviewed {
  id: Id
  status: { status?: TaskState }
  title: string
  wallpaper: string
  /** HTML. */
  text: string
  /** Newest first. */
  messages: TaskMessage[]
}

export const tasks = entityTable<TaskRecord>('task', () => ({
  ...unreviewed(),
  status: {},
  title: '',
  wallpaper: '',
  text: '',
  messages: [],
}))

export interface TaskAnswer {
  id: Id
  message: { text: string; files: { id: Id }[] }
}
