import { draftNow, dropDraft, keepDraft } from '@/core/drafts/drafts'
import { sendQuery } from '@/core/offline/send-query'
import { openWindow } from '@/ui/windows/open-window'
import { useNpsStore } from './store'

/** Opens a survey over the current page, unless it is answered already or has no questions for the app. */
export async function askForRatings(url: string): Promise<void> {
  const [survey, window] = await Promise.all([
    sendQuery('post', useNpsStore().getNpsByUrl, { url }),
    import('./components/ModalNps.vue'),
  ]).catch(() => [])
  if (window && survey?.questions.length && !survey.submitted) {
    keepDraft('nps-open', url)
    await openWindow(window.default, { propsNps: { ...survey, url } })
  }
  // The answers were sent, but the app was closed before the portal's answer.
  if (survey?.submitted) dropDraft(`nps/${url}`)
  // Without a draft the survey is answered or discarded. With one it was interrupted by a push notification.
  if (survey && !draftNow(`nps/${url}`)) dropDraft('nps-open')
}
