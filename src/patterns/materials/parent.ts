import { sendQuery } from '@/core/offline/send-query'
import { findAction } from '@/core/store/actions'
import { sameId, type Id } from '@/core/store/entities'
import { contextOf, currentContext, type MaterialContext } from './material'
import { usePlanNavigationStore } from './plan-navigation'

/**
 * What the material of the open page belongs to. The way through a quest may lead over pages that
 * don't name its stage, as those of a test: then it is the one whose steps lead on from here.
 */
export function contextOfStep(type: string, id: Id): MaterialContext {
  const context = currentContext()
  if (context.contextType === 'plan' || context.stageId) return context
  const steps = usePlanNavigationStore().navigation
  const step = steps.find((one) => one.questId && one.type === type && sameId(one.id, id))
  return step ? contextOf('quest', step.questId!, step.stageId) : context
}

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
