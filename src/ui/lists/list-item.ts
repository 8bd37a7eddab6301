import type { Id } from '@/core/store/entities'

/** What a list holds: records or only their ids. */
export type ListItem = Id | { id: Id | null }

export function itemKey(item: ListItem): string {
  return String(typeof item === 'object' ? item.id : item)
}

/** So many are drawn at once, wherever they are; of more only those near the screen. */
export const virtualizeAbove = 20
