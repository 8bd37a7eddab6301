import type { TimeValue } from '@/core/texts'

/** Fields of a material's record that a card shows. */
export interface CardItem {
  id?: string | number | null
  title?: string
  summary?: string
  preview_image?: string | null
  publicationDate?: TimeValue
  category?: { title?: string } | null
  timeLimit?: string
}
