import type { RouteLocationRaw } from 'vue-router'
import type { Id } from '@/core/store/entities'
import { anchorOf, type StageMaterial } from './material'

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
