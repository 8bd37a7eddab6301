import { itemPage } from '@/core/modules/item-pages'
import { openAddress } from '@/core/router/current'
import type { Id } from '@/core/store/entities'
import { explainClosed, isClosed } from '@/patterns/materials/closed'
import { explainLock, type MaterialContext } from '@/patterns/materials/material'
import { dateOf, type StudyPlanMaterial } from './plan'

/** Goes with every material that is opened from a plan: it counts there and leads on in it. */
export const planContext = (planId: Id): MaterialContext => ({
  contextType: 'plan',
  contextId: String(planId),
})

/** Opens a material as a step of its plan, or tells why it can't be opened yet. */
export function openMaterial(
  planId: Id,
  { id, type, status }: Pick<StudyPlanMaterial, 'id' | 'type' | 'status'>,
): void {
  if (isClosed(type)) return explainClosed()
  if (status.status === 'locked') {
    explainLock(dateOf(status.openDate), {
      text: 'plan.components.qv-plan-full-materials-list',
      format: 'D MMMM',
    })
    return
  }
  const page = itemPage(type, id, planContext(planId))
  if (page) openAddress(page)
}
