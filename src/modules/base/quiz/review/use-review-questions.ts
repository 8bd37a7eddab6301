import { computed, onBeforeUnmount, onMounted, ref, watch, type Ref } from 'vue'
import type { MaterialReviewQuiz } from '@/core/modules/shared-components'
import { sendQuery } from '@/core/offline/send-query'
import { useQuizStore } from '../store'

/**
 * The questions that follow the faces. They begin with whoever comes to them, or presses their button;
 * a link alone begins nothing.
 */
export function useReviewQuestions(
  block: Readonly<Ref<HTMLElement | null>>,
  review: () => MaterialReviewQuiz,
  isAvailable: () => boolean,
) {
  const store = useQuizStore()
  const id = computed(() => review().id ?? '')
  const passing = computed(() => store.passing[String(id.value)])
  const total = computed(() => Number(review().questionsTotal ?? 0))
  const isDone = computed(
    () => total.value > 0 && Boolean(review().isCompleted || passing.value?.isCompleted),
  )
  /** Something is still to be answered. */
  const isOpen = computed(() => isAvailable() && total.value > 0 && !isDone.value)

  const isLoading = ref(false)
  async function begin() {
    if (!isOpen.value || isLoading.value) return
    isLoading.value = true
    await sendQuery('post', store.setStartQuiz, id.value).finally(() => (isLoading.value = false))
  }
  const isReached = useReached(block)
  // Without its questions the page is as good as before.
  watch([isAvailable, isReached], () => isReached.value && begin().catch(() => {}))

  return { id, passing, begin, isLoading, isOpen, isDone }
}

/** Whether the user has seen it since their first tap, key or scrolling on the page. */
function useReached(element: Readonly<Ref<HTMLElement | null>>): Readonly<Ref<boolean>> {
  const isReached = ref(false)
  const observer = new IntersectionObserver((entries) => {
    if (entries.some(({ isIntersecting }) => isIntersecting)) isReached.value = true
  })
  const gestures = new AbortController()
  onMounted(() => {
    const observe = () => element.value && observer.observe(element.value)
    for (const gesture of ['pointerdown', 'wheel', 'keydown'])
      addEventListener(gesture, observe, { capture: true, passive: true, signal: gestures.signal })
  })
  onBeforeUnmount(() => {
    gestures.abort()
    observer.disconnect()
  })
  return isReached
}
