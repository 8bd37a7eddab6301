import { computed, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useDraft } from '@/core/drafts/drafts'
import { sendQuery } from '@/core/offline/send-query'
import { setApiError } from '@/core/portal/api-error'
import { goBack } from '@/core/router/go-back'
import { useIsHere } from '@/core/router/is-here'
import { useAuthStore } from '@/core/session/auth'
import { sameId } from '@/core/store/entities'
import { t } from '@/core/texts'
import { discardOnLeave } from '@/patterns/forms/leave-question'
import { useSending } from '@/patterns/forms/use-sending'
import { useChangedForm } from '@/patterns/posts/use-changed-form'
import { usePageLoad } from '@/patterns/record/use-page-load'
import { showResultAlert } from '@/ui/windows/show-alert'
import type { DevelopmentPlan } from '../plans/plan'
import { deletePlan } from '../plans/questions'
import { canDelete } from '../plans/rights'
import { usePlansPlansStore } from '../plans/store'
import { formOf, isComplete, newGoal, planData, type PlanForm } from './form'
import { usePlansModifyStore } from './store'

const text = 'plans.views.PlansMyPlansModify'

/** The plan that the page's address names, from its first load until it is saved, deleted or left. */
export function usePlanEditor() {
  const auth = useAuthStore()
  const store = usePlansPlansStore()
  const modify = usePlansModifyStore()
  const router = useRouter()

  const params = useRoute().params
  const planId = String(params.planId)
  const isNew = planId === 'create'
  const isHere = useIsHere()
  const userId = String(params.userId || auth.userId)
  /** Of the user's own plans the pages know without an id. */
  const owner = sameId(userId, auth.userId) ? undefined : userId

  /** The one that is edited, once it has come. */
  const plan = ref<DevelopmentPlan>()
  const isOpen = computed(() => isNew || plan.value !== undefined)
  const blockTitles = [1, 2, 3].map((n) => t(`${text}.devBlockDummy${n}`))
  const first = (): PlanForm =>
    plan.value ? formOf(plan.value) : { title: '', deadline: '', goals: [newGoal(blockTitles)] }
  const { draft: form, discard } = useDraft(
    () => (isOpen.value ? `plan/${isNew ? `of/${userId}` : planId}` : ''),
    first,
  )

  /** Whoever presses "Cancel" is asked even about an untouched form. */
  const isCancelled = ref(false)
  const changes = useChangedForm(
    () => ({ ...form.value, isCancelled: isCancelled.value }),
    () => ({
      title: t(`${text}.unsavedTitle`),
      content: t(`${text}.unsavedText`),
      leave: t(`${text}.unsavedButton`),
      stay: t(`${text}.cancel`),
    }),
  )
  /** What was begun earlier counts as changed. */
  const begin = () => changes.begin({ ...first(), isCancelled: false })
  discardOnLeave(discard)

  async function load() {
    await sendQuery('get', store.getUserPlans, { type: 'active', userId: owner })
    const [active] = store.plans({ type: 'active', userId: owner }) ?? []
    if (active && sameId(active.id, planId)) {
      plan.value = active
      begin()
    } else if (isHere()) {
      // An empty form would be saved over a plan that nobody has seen.
      setApiError({ status: 404, showErrorPage: true })
    }
  }
  if (isNew) begin()
  const page = isNew ? undefined : usePageLoad(load, { hasContent: () => isOpen.value })

  function leave() {
    const plans = router.resolve({
      name: owner ? 'plans-my-team-user-plans' : 'plans-my-plans',
      params: { userId: owner, listType: 'active' },
    })
    const { back } = history.state as { back?: string | null }
    if (back && router.resolve(back).name === plans.name) goBack()
    else void router.replace(plans)
  }

  /** The portal has the plan as the form has it, or has it no more. */
  function done() {
    store.forget(owner)
    isCancelled.value = false
    changes.begin()
    if (isHere()) leave()
    else discard()
  }

  const { isSending, send } = useSending()
  async function save() {
    const data = planData(form.value, plan.value)
    const sent = await send(() =>
      isNew
        ? sendQuery('post', modify.createPlan, { planData: data, userId })
        : sendQuery('post', modify.editPlan, { planData: data, planId }),
    )
    if (!sent) return
    const hasStayed = isHere()
    done()
    if (!hasStayed) return
    showResultAlert({
      title: t(`${text}.${isNew ? 'planCreated' : 'editDone'}`),
      content: t(`${text}.modalSuccesModifyText`),
      ok: { title: t(`${text}.great`) },
    })
  }

  return {
    title: t(`${text}.${isNew ? 'newPlantitle' : 'editPlantitle'}`),
    form,
    isOpen,
    isLoading: computed(() => page?.isLoading.value ?? false),
    refresh: () => page?.refresh(),
    blockTitles,
    isReady: computed(() => isComplete(form.value)),
    isSending,
    save,
    cancel() {
      isCancelled.value = true
      leave()
    },
    isDeletable: computed(() => plan.value !== undefined && canDelete(plan.value, auth.userId)),
    async remove() {
      if (await deletePlan(planId)) done()
    },
  }
}
