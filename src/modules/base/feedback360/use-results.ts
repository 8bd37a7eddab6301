import { computed } from 'vue'
import { sendQuery } from '@/core/offline/send-query'
import { usePageLoad } from '@/patterns/record/use-page-load'
import { surveyCacheKey } from './assessment'
import { ROUTES_NAME, type View } from './routes'
import {
  useFeedback360AssessmentStore,
  useFeedback360ManageStore,
  useFeedback360TeamStore,
} from './store'
import { usePageIds } from './use-page-ids'

const views = {
  own: {
    title: 'selfEvaluating',
    useStore: useFeedback360AssessmentStore,
    competency: ROUTES_NAME.ASSESSMENT_RESULT_COMPETENCY,
  },
  team: {
    title: 'my_team',
    useStore: useFeedback360TeamStore,
    competency: ROUTES_NAME.TEAM_RESULT_COMPETENCY,
  },
  manage: {
    title: 'manage',
    useStore: useFeedback360ManageStore,
    competency: ROUTES_NAME.MANAGE_RESULT_COMPETENCY,
  },
}

/** Loads the results for the page's address. With `useLoaded`, loaded ones are shown without a request. */
export function useResults(view: View, { useLoaded = false } = {}) {
  const { assessmentId, userId } = usePageIds()
  const { title, useStore, competency } = views[view]
  const store = useStore()

  const result = computed(() => store.results[surveyCacheKey(assessmentId, userId)])
  let needsRequest = !useLoaded || result.value === undefined
  const { isLoading, refresh } = usePageLoad(
    async () => {
      if (needsRequest) await sendQuery('get', store.getResults, { assessmentId, userId })
      needsRequest = true
    },
    { hasContent: () => result.value !== undefined },
  )
  return {
    result,
    isLoading,
    refresh,
    title: `feedback360.${title}.title`,
    competencyRoute: (competencyId: string) => ({
      name: competency,
      params: { assessmentId, ...(view !== 'own' && { userId }), competencyId },
    }),
  }
}
