import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { useDraft } from '@/core/drafts/use-draft'
import { showError } from '@/core/portal/show-error'
import { isRetryable } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { openAddress } from '@/core/router/current'
import { useNavigationState } from '@/core/router/navigation-state'
import { useIsMounted } from '@/core/router/is-mounted'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { usePageLoad } from '@/patterns/record/use-page-load'
import { useCountdown } from '@/ui/dates/countdown'
import { openPresentation } from '@/ui/media/image-viewer'
import { dialogs, type DialogChoice, type Verdict } from './dialog'
import { useDialogStore } from './store'

/** How long the verdict on a reply shows before the conversation goes on. */
const verdictTime = 1000

interface Line {
  id: number
  text: string
  /** Nothing for the partner. */
  right?: Verdict
}

/** One attempt at a dialogue, from the first line to its end. */
export function useRun(id: Id) {
  const store = useDialogStore()
  const isMounted = useIsMounted()
  store.active = { id, avatar: '', element: null, isTimeOver: false, canFinish: false }
  const active = computed(() => (sameId(store.active?.id, id) ? store.active : null))
  const element = computed(() => active.value?.element ?? null)

  /** What was said since the page opened. */
  const lines = ref<Line[]>([])
  const say = (line: Omit<Line, 'id'>, place = lines.value.length) =>
    lines.value.splice(place, 0, { ...line, id: lines.value.length })

  const isListOpen = ref(false)
  /** The reply that was picked and hasn't arrived yet. */
  const { draft: chosenId, discard } = useDraft(`dialog/${id}`, () => '')
  const chosen = computed(() => choices().find(({ id }) => sameId(id, chosenId.value)))
  const choices = () => (element.value?.answers ?? []).map((one) => one.dataChooseElement)
  const state = ref<'idle' | 'verdict' | 'sending' | 'finishing'>('idle')

  const secondsLeft = useCountdown({ until: () => active.value?.until })
  const isTimeOver = computed(
    () =>
      Boolean(active.value?.isTimeOver) ||
      (active.value?.until !== undefined && !secondsLeft.value),
  )
  const canFinish = computed(() => isTimeOver.value || Boolean(active.value?.canFinish))

  /** Only a tap begins an attempt: a page that is loaded anew may find its own at the end. */
  const isWanted = useNavigationState().value.allowed

  /** An attempt that is open goes on: another one would be spent. */
  async function enter(): Promise<void> {
    if (element.value) return goOn()
    if (store.unanswered.includes(id) || !dialogs.get(id)?.isFullRecord)
      await sendQuery('get', store.getDataById, id)
    if (dialogs.get(id)?.openAttempt) {
      await sendQuery('post', store.dialogProgress, { id, answerId: 'next' })
      return
    }
    // What was picked belongs to an attempt that is over.
    discard()
    if (!isWanted) return leave(store.ownAttempts[String(id)] ? 'result' : 'start')
    const first = await sendQuery('post', store.dialogStart, id)
    isListOpen.value = first?.type === 'choose'
  }
  /** A choice is only heard again, anything else leads on. */
  const goOn = () =>
    sendQuery('post', store.dialogProgress, {
      id,
      answerId: element.value?.type === 'choose' ? undefined : 'next',
    })
  const { isLoading, refresh } = usePageLoad(enter, { hasContent: () => element.value !== null })

  watch(element, (now) => {
    const text = now && now.type !== 'choose' && now.dataElement?.text
    if (text && lines.value.at(-1)?.text !== text) say({ text })
    if (chosen.value) isListOpen.value = true
    if (!now?.slides?.length || active.value?.canFinish) return
    openPresentation(now.slides, {
      ending: {
        title: t('dialogs.views.ModalDialogGallery.dialog_title'),
        atEnd: t('dialogs.views.ModalDialogGallery.end_dialog_button'),
        onWayBack: t('dialogs.views.ModalDialogGallery.continue_dialog_button'),
      },
      onClosed: () => {
        if (!isMounted()) return
        if (canFinish.value) void finish()
        else void leaveSlides()
      },
    })
  })

  /** The portal doesn't know yet that the presentation was seen; a button tells it once more. */
  const hasSeenSlides = ref(false)
  async function leaveSlides() {
    hasSeenSlides.value = true
    if (state.value !== 'idle') return
    state.value = 'sending'
    try {
      await goOn()
      hasSeenSlides.value = false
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
    // The time ran out, and the attempt has been ended.
    if (isFinishing()) return
    state.value = 'sending'
    const place = lines.value.length
    const own = { text: answer.text, right: answer.right }
    say(own)
    try {
      // Also when the page was left meanwhile: the reply was given.
      await sendQuery('post', store.dialogProgress, { id, answerId: answer.id })
    } catch (error) {
      lines.value.splice(place)
      if (!(await hasGoneOn())) return showError(error)
      say(own, place)
    } finally {
      if (!isFinishing()) state.value = 'idle'
    }
    isListOpen.value = false
    discard()
  }
  /** Only the answer to a reply may have got lost: then there is another one to choose. */
  const hasGoneOn = () =>
    goOn().then(
      () => isMounted() && !chosen.value,
      () => false,
    )
  const isFinishing = () => state.value === 'finishing'

  /** What gets lost is asked for once more by the result page. */
  async function finish() {
    if (isFinishing()) return
    state.value = 'finishing'
    store.endAttempt(id)
    await sendQuery('get', store.finishDialog, id).catch(
      (error) => isRetryable(error) || showError(error),
    )
    leave('result')
  }
  function leave(next: 'result' | 'start') {
    if (isMounted()) openAddress(`/dialog/${id}/${next}`, { replace: true })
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
    hasSeenSlides,
    state,
    secondsLeft,
    isTimeOver,
    canFinish,
    isLoading,
    refresh,
    choose,
    reply,
    leaveSlides,
    finish,
  })
}
