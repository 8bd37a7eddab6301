import type { PostAuthor } from '@/patterns/posts/author'
import type { FileItem } from '@/ui/files/file'

/** "checking": the reviewer has the answer; "redo": it came back to be improved. */
export type TaskState = 'none' | 'in_progress' | 'redo' | 'checking' | 'complete' | 'fail'

/** An answer to a task, or the reviewer's comment. */
export interface TaskMessage {
  author: PostAuthor
  publicationDate: string
  status?: string
  /** HTML. */
  text?: string
  files?: FileItem[]
}

/** The message in the portal's answer to a sent one, as a list. Empty if the portal sends only a text or nothing. */
export const messagesIn = ({ message }: { message?: TaskMessage | string | null }): TaskMessage[] =>
  typeof message === 'object' && message?.author ? [message] : []

/** Advice for the reviewer. */
export interface MentorTip {
  title?: string
  subtitle?: string
  /** HTML. */
  text?: string
}
