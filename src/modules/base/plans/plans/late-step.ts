import { isRetryable } from '@/core/offline/offline-error'
import { Refusal } from '@/core/portal/refusal'
import { useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import type { PlansOwner } from '../person/store'
import type { DevelopmentPlan } from './plan'
import { planSteps, type PlanAction } from './rights'
import { usePlansPlansStore } from './store'

/** When the portal refuses a step, reads the plan again and explains if its state has changed. */
export async function takeStep<Answer>(
  step: PlanAction,
  { planId, userId }: PlansOwner & { planId?: Id },
  run: () => Promise<Answer>,
): Promise<Answer> {
  try {
    return await run()
  } catch (error) {
    if (isRetryable(error)) throw error
    const plans = await usePlansPlansStore()
      .getUserPlans({ type: 'active', userId })
      .catch(() => undefined)
    if (!plans) throw error
    const [active] = plans
    const plan = step === 'create' || sameId(active?.id, planId) ? active : undefined
    if (planSteps(plan, useAuthStore().userId).includes(step)) throw error
    throw new Refusal(refusalText(step, plan))
  }
}

function refusalText(step: PlanAction, plan?: DevelopmentPlan): string {
  if (!plan) return t('plans.became.gone')
  if (step === 'create') return t('plans.became.exists')
  const state = t(`plans.became.${plan.approvedAt ? 'approved' : 'sent'}`)
  return step === 'edit' ? `${state} ${t('plans.became.locked')}` : state
}
