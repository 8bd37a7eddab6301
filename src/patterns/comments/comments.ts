import type { Id } from '@/core/store/entities'

/** The portal's summary of an item's comments. */
export interface CommentsSummary {
  count: number
  /** Their page on the portal. */
  url: string
  model?: string
  id?: Id
  new?: boolean
}
