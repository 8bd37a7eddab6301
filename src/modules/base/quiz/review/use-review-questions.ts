import { computed, onBeforeUnmount, onMounted, ref, watch, type Ref } from 'vue'
import type { MaterialReviewQuiz } from '@/core/modules/shared-components'
import { sendQuery } from '@/core/offline/send-query'
import { useQuizStore } from '../store'

/**
 * The questions of a review. They start when the user scrolls to them or taps their button, not when the page
 * opens: a link may have opened it.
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
  /** There are unanswered questions. */
  const isOpen = computed(() => isAvailable() && total.value > 0 && !isDone.value)

  const isLoading = ref(false)
  async function start() {
    if (!isOpen.value || isLoading.value) return
    isLoading.value = true
    await sendQuery('post', store.setStartQuiz, id.value).finally(() => (isLoading.value = false))
  }
  const isReached = useReached(block)
  // A failure shows no error: the user can still tap the button.
  watch([isAvailable, isReached], () => isReached.value && start().catch(() => {}))

  return { id, passing, start, isLoading, isOpen, isDone }
}

/** True once the element was visible after the user's first tap, key press or scrolling. */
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
