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
import { applyChoice, isCompleted, joinPeople, type EvaluatorsQuery } from './evaluators'
import { evaluatorsKey, useFeedback360EvaluatorsStore } from './store'

/** Loads the saved evaluators of a person; `form` is null if the portal has none. */
export function useEvaluatorsForm(query: EvaluatorsQuery) {
  const store = useFeedback360EvaluatorsStore()
  const form = computed(() => store.forms[evaluatorsKey(query)])
  const page = usePageLoad(() => sendQuery('get', store.getEvaluationForm, query), {
    // Keeps the choice on screen when a reload fails.
    hasContent: () => form.value !== undefined,
  })
  return { form, ...page }
}

/** Edits the list of a person's evaluators; it is sent when the user confirms it. */
export function useEvaluators(query: EvaluatorsQuery) {
  const store = useFeedback360EvaluatorsStore()
  const isOwn = sameId(query.userId, useAuthStore().userId)
  const { form, isLoading, hasFailed, refresh } = useEvaluatorsForm(query)

  /** The choice survives a restart. */
  const { draft, discard, mergeNewest } = useDraft(
    () => (form.value && !isLoading.value ? `feedback360-evaluators/${evaluatorsKey(query)}` : ''),
    () => ({
      evaluators: [...(form.value?.evaluators ?? [])],
      headId: (form.value?.head?.id ?? null) as Id | null,
    }),
  )
  const evaluators = computed(() => draft.value.evaluators)
  const headId = computed(() => draft.value.headId)
  /** People who were on the list during this visit: removed ones can be chosen again. */
  const everListed = ref<AssessmentPerson[]>([])

  const reset = () => (draft.value.evaluators = [...(form.value?.evaluators ?? [])])

  function change(list: AssessmentPerson[]) {
    draft.value.evaluators = list
    everListed.value = joinPeople(list, everListed.value)
  }
  const without = (id: Id | null) => evaluators.value.filter((person) => !sameId(person.id, id))

  const offered = computed(() => joinPeople(everListed.value, form.value?.evaluators ?? []))
  /** People who can't be chosen: they have answered, or evaluate as the head. */
  const excluded = computed<Id[]>(() => [
    ...offered.value.filter(isCompleted).map(({ id }) => id),
    ...(headId.value === null ? [] : [headId.value]),
  ])
  const canBeChosen = ({ id }: AssessmentPerson) =>
    !excluded.value.some((excludedId) => sameId(excludedId, id))

  const heads = computed(() => {
    const { head, heads = [] } = form.value ?? {}
    return joinPeople(head ? [head] : [], heads ?? []).filter(
      (head) =>
        !evaluators.value.some((person) => sameId(person.id, head.id) && isCompleted(person)),
    )
  })

  const limit = computed(() => form.value?.maxEvaluators || Infinity)
  const isConfirmed = ref(false)
  const isSending = ref(false)

  async function send() {
    // If the list was changed on another device, `mergeNewest` asks the user which one to keep.
    await sendQuery('get', store.getEvaluationForm, query).catch(() => {})
    if (!form.value || !(await mergeNewest())) return
    const list = { evaluators: evaluators.value.map(({ id }) => id), head: headId.value }
    isSending.value = true
    const isAccepted = await sendQuery('post', store.save, { query, ...list }).finally(
      () => (isSending.value = false),
    )
    if (!isAccepted) throw new Failure('The portal refused the list of evaluators')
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
      // The list could be changed while it is being sent.
      checkBeforeClose: ({ isNavigation }) => isNavigation || !isSending.value,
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
    /** Heads can't change who evaluates as the head. */
    isHeadOpen: computed(
      () => heads.value.length > 0 && evaluators.value.length > 0 && (query.isAdmin || isOwn),
    ),
    /** Administrators may remove the head, except from their own list. */
    mayLackHead: query.isAdmin === true && !isOwn,
    offered: computed(() => offered.value.filter(canBeChosen)),
    chosen: computed(() => evaluators.value.filter(canBeChosen)),
    isFull: computed(() => evaluators.value.length >= limit.value),
    isOverLimit: computed(() => evaluators.value.length > limit.value),
    limitText: computed(() => t('feedback360.evaluators.limit', { max: limit.value })),
    isConfirmed,
    isSending,
    /** The list can be edited. */
    isOpen: computed(
      () => Boolean(form.value) && !isLoading.value && !hasFailed.value && !isConfirmed.value,
    ),
    reset,
    discard,
    confirm,
    search: (term: string) =>
      sendQuery('get', store.search, { query, term, exclude: excluded.value }),
    choose: (people: readonly AssessmentPerson[]) => change(applyChoice(evaluators.value, people)),
    remove: (id: Id) => change(without(id)),
    chooseHead(id: Id | null) {
      draft.value.headId = id
      change(without(id))
    },
  })
}

export type EvaluatorsChoice = ReturnType<typeof useEvaluators>
