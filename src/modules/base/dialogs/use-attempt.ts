import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { useDraft } from '@/core/drafts/use-draft'
import { showError } from '@/core/portal/show-error'
import { isRetryable } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { openAddress } from '@/core/router/current'
import { useNavigationState } from '@/core/router/navigation-state'
import { useIsMounted, useIsStaying } from '@/core/router/is-mounted'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { usePageLoad } from '@/patterns/record/use-page-load'
import { useCountdown } from '@/ui/dates/countdown'
import { openPresentation } from '@/ui/media/image-viewer'
import { dialogs, type DialogChoice, type Verdict } from './dialog'
import { useDialogStore } from './store'

/** The time in milliseconds for which the verdict on a reply shows. */
const verdictTime = 1000

interface Line {
  id: number
  text: string
  /** Undefined for the partner's lines. */
  right?: Verdict
}

/** An attempt at a dialogue: starts or continues it and leads through its steps. */
export function useAttempt(id: Id) {
  const store = useDialogStore()
  const isMounted = useIsMounted()
  const isStaying = useIsStaying()
  store.active = { id, avatar: '', element: null, isTimeOver: false, canFinish: false }
  const active = computed(() => (sameId(store.active?.id, id) ? store.active : null))
  const element = computed(() => active.value?.element ?? null)

  /** The conversation since the page was opened. */
  const lines = ref<Line[]>([])
  const addLine = (line: Omit<Line, 'id'>, index = lines.value.length) =>
    lines.value.splice(index, 0, { ...line, id: lines.value.length })

  const isListOpen = ref(false)
  /** The chosen reply, until it is sent. */
  const { draft: chosenId, discard } = useDraft(`dialog/${id}`, () => '')
  const chosen = computed(() => choices().find(({ id }) => sameId(id, chosenId.value)))
  const choices = () => (element.value?.answers ?? []).map((answer) => answer.dataChooseElement)
  const state = ref<'idle' | 'verdict' | 'sending' | 'finishing'>('idle')

  const secondsLeft = useCountdown({ until: () => active.value?.until })
  const isTimeOver = computed(
    () =>
      Boolean(active.value?.isTimeOver) ||
      (active.value?.until !== undefined && !secondsLeft.value),
  )
  const canFinish = computed(() => isTimeOver.value || Boolean(active.value?.canFinish))

  /** The user has tapped "Start". After a reload the page doesn't start a new attempt. */
  const canStart = useNavigationState().value.allowed

  /** Continues the open attempt or starts a new one. */
  async function load(): Promise<void> {
    if (element.value) return loadNext()
    if (store.unansweredStarts.includes(id) || !dialogs.get(id)?.isFullRecord)
      await sendQuery('get', store.getDataById, id)
    if (dialogs.get(id)?.openAttempt) {
      await sendQuery('post', store.dialogProgress, { id, answerId: 'next' })
      return
    }
    // The chosen reply belongs to an earlier attempt.
    discard()
    if (!canStart) return leave(store.ownAttempts[String(id)] ? 'result' : 'start')
    const first = await sendQuery('post', store.dialogStart, id)
    isListOpen.value = first?.type === 'choose'
  }
  /** If the user has to choose a reply, loads the current step again. */
  const loadNext = () =>
    sendQuery('post', store.dialogProgress, {
      id,
      answerId: element.value?.type === 'choose' ? undefined : 'next',
    })
  const { isLoading, refresh } = usePageLoad(load, { hasContent: () => element.value !== null })

  const unseenSlides = computed(() => store.ownAttempts[String(id)]?.slides ?? [])
  /** Until the user has seen the slides and the portal knows it. */
  const mustContinue = computed(
    () => unseenSlides.value.length > 0 || Boolean(element.value?.slides?.length),
  )
  const openSlides = () =>
    openPresentation(
      unseenSlides.value,
      {
        title: t('dialogs.views.ModalDialogGallery.dialog_title'),
        atEnd: t('dialogs.views.ModalDialogGallery.end_dialog_button'),
        onWayBack: t('dialogs.views.ModalDialogGallery.continue_dialog_button'),
      },
      () => {
        store.slidesSeen(id)
        // If the time is up, the page says so and the user ends the attempt.
        // After a reload the portal knows already that they were shown.
        if (isMounted() && mustContinue.value && !canFinish.value) void continueDialog()
      },
    )

  watch(element, (step) => {
    const text = step && step.type !== 'choose' && step.dataElement?.text
    if (text && lines.value.at(-1)?.text !== text) addLine({ text })
    if (chosen.value) isListOpen.value = true
    if (step && unseenSlides.value.length > 0 && !canFinish.value) openSlides()
  })

  /** Loads the next step, or opens the slides if a push or a lost network has kept them from the user. */
  async function continueDialog() {
    if (state.value !== 'idle') return
    if (unseenSlides.value.length > 0) return openSlides()
    state.value = 'sending'
    try {
      // Also before a choice: if the step was only loaded again, its presentation would open again.
      await sendQuery('post', store.dialogProgress, { id, answerId: 'next' })
    } catch (error) {
      showError(error)
    } finally {
      if (!isFinishing()) state.value = 'idle'
    }
  }

  function choose(choice: DialogChoice) {
    if (state.value === 'idle') chosenId.value = String(choice.id)
  }

  async function reply() {
    const answer = chosen.value
    if (!answer || state.value !== 'idle') return
    state.value = 'verdict'
    await new Promise((resolve) => setTimeout(resolve, verdictTime))
    // The user has ended the attempt meanwhile.
    if (isFinishing()) return
    state.value = 'sending'
    const index = lines.value.length
    const line = { text: answer.text, right: answer.right }
    addLine(line)
    try {
      // Sent even if the user has left the page meanwhile.
      await sendQuery('post', store.dialogProgress, { id, answerId: answer.id })
    } catch (error) {
      lines.value.splice(index)
      if (!(await wasReceived())) return showError(error)
      addLine(line, index)
    } finally {
      if (!isFinishing()) state.value = 'idle'
    }
    isListOpen.value = false
    discard()
  }
  /** The portal may have received the reply although its answer was lost: then it offers other replies. */
  const wasReceived = () =>
    loadNext().then(
      () => isMounted() && !chosen.value,
      () => false,
    )
  const isFinishing = () => state.value === 'finishing'

  /** If the answer is lost, the result page repeats the request. */
  async function finish() {
    if (isFinishing()) return
    state.value = 'finishing'
    store.endAttempt(id)
    await sendQuery('get', store.finishDialog, id).catch(
      (error) => isRetryable(error) || showError(error),
    )
    await leave('result')
  }
  async function leave(next: 'result' | 'start') {
    if (await isStaying()) openAddress(`/dialog/${id}/${next}`, { replace: true })
  }

  onScopeDispose(() => {
    if (sameId(store.active?.id, id)) store.active = null
  })

  return reactive({
    active,
    element,
    lines,
    isListOpen,
    chosen,
    mustContinue,
    state,
    secondsLeft,
    isTimeOver,
    canFinish,
    isLoading,
    refresh,
    choose,
    reply,
    continueDialog,
    finish,
  })
}
