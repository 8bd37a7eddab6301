import { sendQuery } from '@/core/offline/send-query'
import { findAction } from '@/core/store/actions'
import { sameId, type Id } from '@/core/store/entities'
import { currentContext, type MaterialContext } from './material'
import { contextOfItem, usePlanNavigationStore } from './plan-navigation'

/**
 * The plan or quest of the current page's material. Some addresses, as those of dialogues, lack it or its
 * stage: then it is taken from the steps that the user follows.
 */
export function contextOfStep(type: string, id: Id): MaterialContext {
  const context = currentContext()
  if (context.contextType === 'plan' || context.stageId) return context
  const steps = usePlanNavigationStore().navigation
  const step = steps.find((item) => item.type === type && sameId(item.id, id))
  return step ? contextOfItem(step) : context
}

/**
 * Reloads the plan or quest from which a material was opened, so that it shows the new status. Does nothing
 * if the module isn't part of this build.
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
