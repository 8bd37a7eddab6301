import type { Id } from '@/core/store/entities'

/** What a list holds: records or only their ids. */
export type Listed = Id | { id: Id | null }

export function keyOf(item: Listed): string {
  return String(typeof item === 'object' ? item.id : item)
}

/** So many are drawn at once, wherever they are; of more only those near the screen. */
export const few = 20
