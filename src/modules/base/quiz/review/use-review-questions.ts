import { computed, ref, watch } from 'vue'
import type { MaterialReviewQuiz } from '@/core/modules/offers'
import { sendQuery } from '@/core/offline/send-query'
import { useQuietLoad } from '@/patterns/record/use-page-load'
import { useQuizStore } from '../store'

/** The questions that follow the faces. They begin as soon as the material may be reviewed. */
export function useReviewQuestions(review: () => MaterialReviewQuiz, isAvailable: () => boolean) {
  const store = useQuizStore()
  const id = computed(() => review().id ?? '')
  const total = computed(() => Number(review().questionsTotal ?? 0))
  const passing = computed(() => store.passing[String(id.value)])
  const isAsked = computed(() => isAvailable() && total.value > 0 && !review().isCompleted)

  const isLoading = ref(false)
  // Without its questions the page is as good as before.
  const refresh = useQuietLoad(async () => {
    if (!isAsked.value) return
    isLoading.value = true
    await sendQuery('post', store.setStartQuiz, id.value).finally(() => (isLoading.value = false))
  })
  watch(isAvailable, (isOpen) => isOpen && refresh())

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
