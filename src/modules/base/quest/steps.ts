import type { RouteLocationRaw } from 'vue-router'
import type { Id } from '@/core/store/entities'
import { anchorOf, type StageMaterial } from './material'

export const stepOf = ({ type, status, data }: StageMaterial) => ({ type, status, id: data.id })

/** The texts that explain why a material is locked. */
export const lockText = 'quests.components.qv-quest-student-stage-materials-list'

/** The address of a material's card on its stage's page. */
export function materialInStage(questId: Id, stageId: Id, materialId: Id): RouteLocationRaw {
  return {
    name: 'quest-student-stage',
    params: { questId: String(questId), stageId: String(stageId) },
    hash: `#${anchorOf(materialId)}`,
  }
}
