import type { Id } from '@/core/store/entities'

/** What is chosen, in the order in which it was ticked. */
export function inTickingOrder(before: readonly Id[], chosen: readonly Id[]): Id[] {
  return [
    ...before.filter((id) => chosen.includes(id)),
    ...chosen.filter((id) => !before.includes(id)),
  ]
}
