import type { Id } from '@/core/store/entities'

/** The chosen ids in the order in which the user chose them. */
export function inTickingOrder(before: readonly Id[], chosen: readonly Id[]): Id[] {
  return [
    ...before.filter((id) => chosen.includes(id)),
    ...chosen.filter((id) => !before.includes(id)),
  ]
}
