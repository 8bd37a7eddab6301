import { computed } from 'vue'
import type { Page, Paged } from '@/patterns/lists/paged'
import { usePagedList } from '@/patterns/lists/use-paged-list'
import type { EvaluationItem } from './assessment'
import { useFeedback360RateStore } from './rate-store'

/** A list of surveys. Those in the offline queue get the status `done`. */
export function useSurveyList(
  list: () => Paged<EvaluationItem>,
  load: () => Promise<Page<EvaluationItem>>,
  done: string,
) {
  const rate = useFeedback360RateStore()
  const surveys = usePagedList({ list, load })

  return computed(() => ({
    ...surveys,
    items: surveys.items.map((item) =>
      item.assessment.status === 'in_progress' && rate.isSubmitQueued(item.id)
        ? { ...item, status: done }
        : item,
    ),
  }))
}
