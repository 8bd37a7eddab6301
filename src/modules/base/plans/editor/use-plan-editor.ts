import { computed, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { contentOf } from '@/core/drafts/content'
import { sendQuery } from '@/core/offline/send-query'
import { dropWaiting } from '@/core/offline/waiting'
import { setApiError } from '@/core/portal/api-error'
import { Refusal } from '@/core/portal/refusal'
import { showError } from '@/core/portal/show-error'
import { trackPage } from '@/core/router/current'
import { goBack } from '@/core/router/go-back'
import { useIsMounted, useIsStaying } from '@/core/router/is-mounted'
import { useAuthStore } from '@/core/session/auth'
import { sameId } from '@/core/store/entities'
import { t } from '@/core/texts'
import { askToLeave } from '@/patterns/forms/leave-question'
import { usePostForm } from '@/patterns/posts/use-post-form'
import { usePageLoad } from '@/patterns/record/use-page-load'
import { showResultAlert } from '@/ui/windows/show-alert'
import { takeStep } from '../plans/late-step'
import type { DevelopmentPlan } from '../plans/plan'
import { deletePlan } from '../plans/questions'
import { canDelete } from '../plans/rights'
import { usePlansPlansStore } from '../plans/store'
import { formOf, isComplete, newGoal, planData, type PlanForm } from './form'
import { usePlansModifyStore } from './store'

const text = 'plans.views.PlansMyPlansModify'
const leaveQuestion = () => ({
  title: t(`${text}.unsavedTitle`),
  content: t(`${text}.unsavedText`),
  leave: t(`${text}.unsavedButton`),
  stay: t(`${text}.cancel`),
})

/** Loads, saves and deletes the plan of the page's address. */
export function usePlanEditor() {
  const auth = useAuthStore()
  const store = usePlansPlansStore()
  const modify = usePlansModifyStore()
  const router = useRouter()

  const params = useRoute().params
  const planId = String(params.planId)
  const isNew = planId === 'create'
  const isMounted = useIsMounted()
  const isStaying = useIsStaying()
  const userId = String(params.userId || auth.userId)
  /** Undefined for the user's own plans, as in the stores. */
  const owner = sameId(userId, auth.userId) ? undefined : userId

  const { form, begin, openDraft, giveUp, isChanged, isBusy, submit } = usePostForm<PlanForm>(
    `plan/${isNew ? `of/${userId}` : planId}`,
    leaveQuestion,
    { refetch: isNew ? undefined : read },
  )
  /** The saved plan; undefined while loading and for a new one. */
  const plan = ref<DevelopmentPlan>()

  async function read(): Promise<PlanForm | undefined> {
    const [active] = await sendQuery('get', store.getUserPlans, { type: 'active', userId: owner })
    plan.value = sameId(active?.id, planId) ? active : undefined
    const saved = plan.value && formOf(plan.value)
    // Already saved, but the answer was lost: drop the removed parts, as positions have changed.
    if (saved && contentOf(saved) === contentOf(form.value)) form.value = saved
    return saved
  }
  async function load() {
    const loaded = await read().catch((error: unknown) => {
      openDraft()
      throw error
    })
    if (loaded) return begin(loaded)
    // The plan is gone, but a draft of it stays readable.
    openDraft()
    if (form.value) showError(new Refusal(t('plans.became.gone')))
    else if (isMounted()) setApiError({ status: 404, showErrorPage: true })
  }
  const blockTitles = [1, 2, 3].map((n) => t(`${text}.devBlockDummy${n}`))
  if (isNew) begin({ title: '', deadline: '', goals: [newGoal(blockTitles)] })
  const page = isNew ? undefined : usePageLoad(load, { hasContent: () => form.value !== undefined })

  function leave() {
    const plans = router.resolve({
      name: owner ? 'plans-my-team-user-plans' : 'plans-my-plans',
      params: { userId: owner, listType: 'active' },
    })
    const { back } = history.state as { back?: string | null }
    if (back && router.resolve(back).name === plans.name) goBack()
    else void router.replace(plans)
  }

  /** The plans are loaded again when their page opens, or at once if the user has left for it already. */
  async function leaveChanged() {
    if (await isStaying()) {
      store.forget(owner)
      leave()
    } else {
      store.getUserPlans({ type: 'active', userId: owner }).catch(() => {})
    }
  }

  async function save() {
    const isOnPage = trackPage()
    const isSaved = await submit((form) => {
      const data = planData(form, plan.value)
      return takeStep(isNew ? 'create' : 'edit', { planId, userId: owner }, () =>
        isNew
          ? sendQuery('post', modify.createPlan, { planData: data, userId })
          : sendQuery('post', modify.editPlan, { planData: data, planId }),
      )
    })
    if (!isSaved) return
    showResultAlert({
      isOnPage,
      title: t(`${text}.${isNew ? 'planCreated' : 'editDone'}`),
      content: t(`${text}.modalSuccesModifyText`),
      ok: { title: t(`${text}.great`) },
    })
    await leaveChanged()
  }

  return {
    title: t(`${text}.${isNew ? 'newPlantitle' : 'editPlantitle'}`),
    form,
    isLoading: computed(() => page?.isLoading.value ?? false),
    refresh: () => page?.refresh(),
    blockTitles,
    isReady: computed(() => form.value !== undefined && isComplete(form.value)),
    isBusy,
    save,
    /** Asks even if nothing was changed; a changed form asks by itself on leaving. */
    async cancel() {
      if (isChanged.value || (await askToLeave(leaveQuestion()))) leave()
    },
    isDeletable: computed(() => plan.value !== undefined && canDelete(plan.value, auth.userId)),
    async remove() {
      if (!(await deletePlan(planId))) return
      dropWaiting(store.updateUserPlan, ({ userId }) => userId === owner)
      giveUp()
      await leaveChanged()
    },
  }
}
