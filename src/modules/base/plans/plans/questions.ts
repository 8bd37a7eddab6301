import { sendQuery } from '@/core/offline/send-query'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { confirmAndRun } from '@/ui/windows/show-confirm'
import { usePlansModifyStore } from '../editor/store'

const text = 'plans.views.PlansMyPlansModify'

/** The question before a part of a plan is deleted. */
export function deleteQuestion(title: string, content: string) {
  return {
    title: t(title),
    content: t(content),
    ok: { title: t(`${text}.delete`), theme: 'danger-dim' as const },
    cancel: { title: t(`${text}.cancel`) },
  }
}

/** Asks, then deletes the plan. Resolves to `true` when it is deleted. */
export function deletePlan(planId: Id): Promise<boolean> {
  return confirmAndRun({
    ...deleteQuestion(`${text}.deletePlanTitle`, `${text}.deletePlanText`),
    run: () => sendQuery('post', usePlansModifyStore().deletePlan, { planId }),
    done: {
      title: t(`${text}.planDeletedTitle`),
      content: t(`${text}.planDeletedText`),
      ok: { title: t(`${text}.ok`) },
    },
  })
}
