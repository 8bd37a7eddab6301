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

type Step = Pick<StudyPlanMaterial, 'id' | 'type' | 'status'>

/** The page of a material as a step of its plan; nothing while it can't be opened. */
export const stepPage = (planId: Id, { id, type, status }: Step) =>
  status.status === 'locked' || isClosed(type) ? undefined : itemPage(type, id, planContext(planId))

/** Opens a step, or tells why it can't be opened yet. */
export function openMaterial(planId: Id, step: Step): void {
  const page = stepPage(planId, step)
  if (page) return openAddress(page)
  if (isClosed(step.type)) return explainClosed()
  explainLock(dateOf(step.status.openDate), {
    text: 'plan.components.qv-plan-full-materials-list',
    format: 'D MMMM',
  })
}
