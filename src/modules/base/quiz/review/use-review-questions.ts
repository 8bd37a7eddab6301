import { computed, onBeforeUnmount, onMounted, ref, watch, type Ref } from 'vue'
import type { MaterialReviewQuiz } from '@/core/modules/offers'
import { sendQuery } from '@/core/offline/send-query'
import { useQuietLoad } from '@/patterns/record/use-page-load'
import { useQuizStore } from '../store'

/** The questions that follow the faces. They begin with whoever comes to them, never with a link. */
export function useReviewQuestions(
  block: Readonly<Ref<HTMLElement | null>>,
  review: () => MaterialReviewQuiz,
  isAvailable: () => boolean,
) {
  const store = useQuizStore()
  const id = computed(() => review().id ?? '')
  const total = computed(() => Number(review().questionsTotal ?? 0))
  const passing = computed(() => store.passing[String(id.value)])
  const isAsked = computed(() => isAvailable() && total.value > 0 && !review().isCompleted)
  const isReached = useReached(block)

  const isLoading = ref(false)
  // Without its questions the page is as good as before.
  const refresh = useQuietLoad(async () => {
    if (!isAsked.value || !isReached.value) return
    isLoading.value = true
    await sendQuery('post', store.setStartQuiz, id.value).finally(() => (isLoading.value = false))
  })
  watch([isAvailable, isReached], ([isOpen]) => isOpen && refresh())

  return {
    id,
    passing,
    /** Questions that didn't come with the page are asked for once more. */
    async findQuestions() {
      if (!passing.value && !isLoading.value) await refresh()
    },
    /** Something is still to be answered, or on its way. */
    isOpen: computed(
      () => isAsked.value && (passing.value ? !passing.value.isCompleted : isLoading.value),
    ),
    isDone: computed(
      () => total.value > 0 && Boolean(review().isCompleted || passing.value?.isCompleted),
    ),
  }
}

/** Whether the user has seen it since their first tap, key or scrolling on the page. */
function useReached(element: Readonly<Ref<HTMLElement | null>>): Readonly<Ref<boolean>> {
  const isReached = ref(false)
  const observer = new IntersectionObserver((entries) => {
    if (entries.some(({ isIntersecting }) => isIntersecting)) isReached.value = true
  })
  const gestures = new AbortController()
  onMounted(() => {
    const look = () => element.value && observer.observe(element.value)
    for (const gesture of ['pointerdown', 'wheel', 'keydown', 'click'])
      addEventListener(gesture, look, { capture: true, passive: true, signal: gestures.signal })
  })
  onBeforeUnmount(() => {
    gestures.abort()
    observer.disconnect()
  })
  return isReached
}
