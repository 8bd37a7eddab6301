import type { Id } from '@/core/store/entities'

/** What the portal tells of the comments under an item. */
export interface CommentsSummary {
  count: number
  /** The page on the portal where they stand. */
  url: string
  model?: string
  id?: Id
  new?: boolean
}
