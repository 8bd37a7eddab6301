import type { Id } from '@/core/store/entities'

/** An item of a list: a record, or only its id. */
export type ListItem = Id | { id: Id | null }

export function itemKey(item: ListItem): string {
  return String(typeof item === 'object' ? item.id : item)
}

/** Longer lists render only the items near the screen. */
export const virtualizeAbove = 20
