import { entityTable, type Id } from '@/core/store/entities'
import { unreviewed, type Reviewed } from '@/patterns/materials/reviewed'
import type { TaskMessage, TaskState } from '@/patterns/tasks/task'

/** A task as the one sees it who has to do it. */
export interface TaskRecord extends Reviewed {
  id: Id
  status: { status?: TaskState }
  title: string
  wallpaper: string
  /** HTML. */
  text: string
  /** The newest first. */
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
