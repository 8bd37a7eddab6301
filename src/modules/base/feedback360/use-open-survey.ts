import { ref } from 'vue'
import { sendQuery } from '@/core/offline/send-query'
import { openAddress } from '@/core/router/current'
import { useIsStaying } from '@/core/router/is-mounted'
import { useAuthStore } from '@/core/session/auth'
import type { Id } from '@/core/store/entities'
import { personSummary, surveyCacheKey, type AssessmentPerson } from './assessment'
import { ROUTES_NAME } from './routes'
import { useFeedback360AssessmentStore } from './store'

export const surveyRoute = (assessmentId: Id, userId?: Id) =>
  userId === undefined
    ? { name: ROUTES_NAME.SELF_RATE, params: { assessmentId } }
    : { name: ROUTES_NAME.EVALUATING_RATE, params: { assessmentId, userId } }

/** Opens a survey, with its instructions first if it hasn't begun. */
export function useOpenSurvey() {
  const store = useFeedback360AssessmentStore()
  /** The key of the survey being opened. */
  const opening = ref('')
  const isStaying = useIsStaying()

  async function open(assessmentId: Id, user?: AssessmentPerson) {
    const ids = { assessmentId, userId: user?.id ?? useAuthStore().userId }
    const key = surveyCacheKey(assessmentId, ids.userId)
    opening.value = key
    // After a failure the survey's page shows the error or the copy on the phone.
    const survey = await sendQuery('get', store.getSurvey, ids).catch(() => undefined)
    // Meanwhile the user may have chosen another survey or left the list.
    if (!(await isStaying()) || opening.value !== key) return
    opening.value = ''
    if (survey?.startPageText && !survey.started) {
      store.surveyToStart = {
        assessmentId,
        instructions: survey.startPageText,
        user: user && personSummary(user),
      }
      openAddress({ name: ROUTES_NAME.ASSESSMENT_INFO })
    } else openAddress(surveyRoute(assessmentId, user?.id))
  }

  return { opening, open }
}
