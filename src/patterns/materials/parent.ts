import { sendQuery } from '@/core/offline/send-query'
import { findAction } from '@/core/store/actions'
import { sameId, type Id } from '@/core/store/entities'
import { currentContext, type MaterialContext } from './material'
import { contextOfItem, usePlanNavigationStore } from './plan-navigation'

/**
 * What the material of the open page belongs to. The way through a plan or quest may lead over pages that
 * don't name it, or not its stage, as those of a dialogue: then it is the one whose steps lead on from here.
 */
export function contextOfStep(type: string, id: Id): MaterialContext {
  const context = currentContext()
  if (context.contextType === 'plan' || context.stageId) return context
  const steps = usePlanNavigationStore().navigation
  const step = steps.find((one) => one.type === type && sameId(one.id, id))
  return step ? contextOfItem(step) : context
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
