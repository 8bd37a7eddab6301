import { sendQuery } from '@/core/offline/send-query'
import { findAction } from '@/core/store/actions'
import type { MaterialContext } from '@/patterns/materials/material'

/**
 * Brings the plan or quest up to date that a material was opened from, so that its page tells the
 * new status when the user comes back. One that isn't part of this build has nothing to bring up to
 * date.
 */
export async function updateParentMaterial({ contextType, contextId, stageId }: MaterialContext) {
  if (!contextId) return
  const [name, payload] =
    contextType !== 'quest'
      ? ['plan/getPlanById', contextId]
      : stageId
        ? ['quest/getStudentQuestStageById', { questId: contextId, stageId }]
        : ['quest/getStudentQuestById', contextId]
  const action = await findAction(name)
  if (action) await sendQuery('get', action, payload).catch(() => {})
}
