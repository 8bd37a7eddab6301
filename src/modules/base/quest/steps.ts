import type { RouteLocationRaw } from 'vue-router'
import type { Id } from '@/core/store/entities'
import type { MaterialContext } from '@/patterns/materials/material'
import { anchorOf, type StageMaterial } from './material'

/** Goes with every material that is opened from a quest: it counts there and leads on in it. */
export const questContext = (questId: Id, stageId?: Id): MaterialContext => ({
  contextType: 'quest',
  contextId: String(questId),
  ...(stageId !== undefined && { stageId: String(stageId) }),
})

/** What a place in a stage opens: the material itself, by its own id. */
export const stepOf = ({ type, status, data }: StageMaterial) => ({ type, status, id: data.id })

/** Why a material can't be opened yet. */
export const lockText = 'quests.components.qv-quest-student-stage-materials-list'

/** The stage's page at the place of one of its materials, where an event is chosen. */
export function placeInStage(questId: Id, stageId: Id, materialId: Id): RouteLocationRaw {
  return {
    name: 'quest-student-stage',
    params: { questId: String(questId), stageId: String(stageId) },
    hash: `#${anchorOf(materialId)}`,
  }
}
