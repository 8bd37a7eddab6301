import { isRetryable } from '@/core/offline/offline-error'
import { Refusal } from '@/core/portal/refusal'
import { useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import type { WhosePlans } from '../person/store'
import type { DevelopmentPlan } from './plan'
import { planSteps, type PlanAction } from './rights'
import { usePlansPlansStore } from './store'

/** A refused step may come too late: the plan is read anew, and its state tells why. */
export async function takeStep<Answer>(
  step: PlanAction,
  { planId, userId }: WhosePlans & { planId?: Id },
  run: () => Promise<Answer>,
): Promise<Answer> {
  try {
    return await run()
  } catch (error) {
    if (isRetryable(error)) throw error
    const store = usePlansPlansStore()
    const hasCome = await store.getUserPlans({ type: 'active', userId }).then(
      () => true,
      () => false,
    )
    const active = store.plans({ type: 'active', userId })?.[0]
    const plan = step === 'create' || sameId(active?.id, planId) ? active : undefined
    if (!hasCome || planSteps(plan, useAuthStore().userId).includes(step)) throw error
    throw new Refusal(whyNot(step, plan))
  }
}

function whyNot(step: PlanAction, plan?: DevelopmentPlan): string {
  if (!plan) return t('plans.became.gone')
  if (step === 'create') return t('plans.became.exists')
  const state = t(`plans.became.${plan.approvedAt ? 'approved' : 'sent'}`)
  return step === 'edit' ? `${state} ${t('plans.became.locked')}` : state
}
