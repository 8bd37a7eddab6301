import type { RouteLocationRaw } from 'vue-router'
import { itemPage } from '@/core/modules/item-pages'
import { openAddress } from '@/core/router/current'
import type { Id } from '@/core/store/entities'
import { parseUtc } from '@/core/texts'
import { explainClosed, isClosed } from '@/patterns/materials/closed'
import { explainLock, type MaterialContext } from '@/patterns/materials/material'
import { anchorOf, type StageMaterial } from './material'

/** Goes with every material that is opened from a quest: it counts there and leads on in it. */
export const questContext = (questId: Id, stageId?: Id): MaterialContext => ({
  contextType: 'quest',
  contextId: String(questId),
  ...(stageId !== undefined && { stageId: String(stageId) }),
})

type Step = Pick<StageMaterial, 'type' | 'status' | 'data'>

/** The page of a material as a step of its stage; nothing while it can't be opened. */
export const stepPage = ({ type, status, data }: Step, context: MaterialContext) =>
  status.status === 'locked' || isClosed(type) || data.id === undefined
    ? undefined
    : itemPage(type, data.id, context)

/** Opens a step, or tells why it can't be opened yet. */
export function openMaterial(step: Step, context: MaterialContext): void {
  const page = stepPage(step, context)
  if (page) return openAddress(page)
  const { status, openDate } = step.status
  if (isClosed(step.type)) return explainClosed()
  if (status !== 'locked') return
  explainLock(openDate ? parseUtc(openDate) : undefined, {
    text: 'quests.components.qv-quest-student-stage-materials-list',
    format: 'D MMMM',
  })
}

/** The stage's page at the place of one of its materials, where an event is chosen. */
export function placeInStage(questId: Id, stageId: Id, materialId: Id): RouteLocationRaw {
  return {
    name: 'quest-student-stage',
    params: { questId: String(questId), stageId: String(stageId) },
    hash: `#${anchorOf(materialId)}`,
  }
}
