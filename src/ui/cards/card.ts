import type { TimeValue } from '@/core/texts'

/** What a card shows of a material; a material's own record fits. */
export interface CardItem {
  id?: string | number | null
  title?: string
  summary?: string
  preview_image?: string | null
  publicationDate?: TimeValue
  category?: { title?: string } | null
  timeLimit?: string
}
