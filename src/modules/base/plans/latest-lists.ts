import { latest } from '@/core/latest'
import type { PlansListType } from './constants'
import type { PlansOwner } from './person/store'

/** Goals or plans of a person. */
export type PlansList = PlansOwner & { type: PlansListType }

/** A `latest()` for each list: one requested before a newer one, or before a change, is stale. */
export function latestLists() {
  const lists: Record<string, ReturnType<typeof latest>> = {}
  return ({ userId = '', type }: PlansList) => (lists[`${userId}/${type}`] ??= latest())
}
