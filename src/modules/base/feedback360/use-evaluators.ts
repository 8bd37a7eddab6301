import { computed, reactive, ref } from 'vue'
import { useDraft } from '@/core/drafts/use-draft'
import { Failure } from '@/core/failure'
import { isRetryable } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { usePageLoad } from '@/patterns/record/use-page-load'
import { confirmAndRun } from '@/ui/windows/show-confirm'
import type { AssessmentPerson } from './assessment'
import { applyChoice, isCompleted, joinPeople, type EvaluatorsOf } from './evaluators'
import { evaluatorsKey, useFeedback360EvaluatorsStore } from './store'

/** Who evaluates somebody, as the portal has it; null where it has nothing. */
export function useEvaluatorsForm(of: EvaluatorsOf) {
  const store = useFeedback360EvaluatorsStore()
  const form = computed(() =>
    store.assessmentForm?.id === evaluatorsKey(of) ? store.assessmentForm.record : undefined,
  )
  const page = usePageLoad(() => sendQuery('get', store.getEvaluationForm, of), {
    // What has been chosen outlasts a network that was gone for a moment.
    hasContent: () => form.value !== undefined,
  })
  return { form, ...page }
}

/** Composes the list of those who evaluate somebody; nothing is sent before it is confirmed. */
export function useEvaluators(of: EvaluatorsOf) {
  const store = useFeedback360EvaluatorsStore()
  const isOwn = sameId(of.userId, useAuthStore().userId)
  const { form, isLoading, hasFailed, refresh } = useEvaluatorsForm(of)

  /** What was chosen is there again after a restart. */
  const { draft, discard, holds } = useDraft(
    () => (form.value && !isLoading.value ? `feedback360-evaluators/${evaluatorsKey(of)}` : ''),
    () => ({
      evaluators: [...(form.value?.evaluators ?? [])],
      headId: (form.value?.head?.id ?? null) as Id | null,
    }),
  )
  const evaluators = computed(() => draft.value.evaluators)
  const headId = computed(() => draft.value.headId)
  /** Everybody who has stood in the list during this visit: whoever was removed stays on offer. */
  const earlier = ref<AssessmentPerson[]>([])

  const reset = () => (draft.value.evaluators = [...(form.value?.evaluators ?? [])])

  function change(list: AssessmentPerson[]) {
    draft.value.evaluators = list
    earlier.value = joinPeople(list, earlier.value)
  }
  const without = (id: Id | null) => evaluators.value.filter((person) => !sameId(person.id, id))

  const offered = computed(() => joinPeople(earlier.value, form.value?.evaluators ?? []))
  /** They can't be chosen: they have answered, or evaluate as the head anyway. */
  const ignored = computed<Id[]>(() => [
    ...offered.value.filter(isCompleted).map(({ id }) => id),
    ...(headId.value === null ? [] : [headId.value]),
  ])
  const canBeChosen = ({ id }: AssessmentPerson) => !ignored.value.some((one) => sameId(one, id))

  const heads = computed(() => {
    const { head, heads = [] } = form.value ?? {}
    return joinPeople(head ? [head] : [], heads ?? []).filter(
      ({ id }) => !evaluators.value.some((one) => sameId(one.id, id) && isCompleted(one)),
    )
  })

  const limit = computed(() => form.value?.maxEvaluators || Infinity)
  const isConfirmed = ref(false)

  async function send() {
    // Who has changed it decides first what becomes of a list chosen elsewhere meanwhile.
    await sendQuery('get', store.getEvaluationForm, of).catch(() => {})
    if (!form.value || !(await holds())) return
    const list = { evaluators: evaluators.value.map(({ id }) => id), head: headId.value }
    const isTaken = await sendQuery('post', store.save, { of, ...list })
    if (!isTaken) throw new Failure('The portal has not taken the list')
    isConfirmed.value = true
    discard()
  }

  const text = 'feedback360.evaluators.confirm'
  const confirm = () =>
    confirmAndRun({
      title: t(`${text}.title`),
      content: t(`${text}.description`),
      ok: { title: t(`${text}.ok`) },
      cancel: { title: t(`${text}.cancel`) },
      run: send,
      failed: (error) => (isRetryable(error) ? undefined : t('feedback360.evaluators.refused')),
    })

  return reactive({
    form,
    isLoading,
    hasFailed,
    refresh,
    evaluators,
    headId,
    heads,
    /** A head's view leaves the head as the portal has it. */
    isHeadOpen: computed(
      () => heads.value.length > 0 && evaluators.value.length > 0 && (of.isAdmin || isOwn),
    ),
    /** An administrator may leave somebody else without a head. */
    mayLackHead: of.isAdmin === true && !isOwn,
    offered: computed(() => offered.value.filter(canBeChosen)),
    chosen: computed(() => evaluators.value.filter(canBeChosen)),
    isFull: computed(() => evaluators.value.length >= limit.value),
    isOverLimit: computed(() => evaluators.value.length > limit.value),
    /** Told by the buttons that are off because of it. */
    limitText: computed(() => t('feedback360.evaluators.limit', { max: limit.value })),
    isConfirmed,
    /** The list is there to be changed. */
    isOpen: computed(
      () => Boolean(form.value) && !isLoading.value && !hasFailed.value && !isConfirmed.value,
    ),
    reset,
    discard,
    confirm,
    search: (term: string) => sendQuery('get', store.search, { of, term, exclude: ignored.value }),
    choose: (people: readonly AssessmentPerson[]) => change(applyChoice(evaluators.value, people)),
    remove: (id: Id) => change(without(id)),
    chooseHead(id: Id | null) {
      draft.value.headId = id
      change(without(id))
    },
  })
}

export type EvaluatorsChoice = ReturnType<typeof useEvaluators>
