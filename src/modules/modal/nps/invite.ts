import { draftNow, dropDraft, keepDraft } from '@/core/drafts/drafts'
import { sendQuery } from '@/core/offline/send-query'
import { openWindow } from '@/ui/windows/open-window'
import { useNpsStore } from './store'

/**
 * Opens a survey over the page that it is about. One that was answered, or that the portal has only a page
 * of its own for, leaves that page alone.
 */
export async function askForRatings(url: string): Promise<void> {
  const [survey, window] = await Promise.all([
    sendQuery('post', useNpsStore().getNpsByUrl, { url }),
    import('./components/ModalNps.vue'),
  ]).catch(() => [])
  if (window && survey?.questions.length && !survey.submitted) {
    keepDraft('nps-open', url)
    await openWindow(window.default, { propsNps: { ...survey, url } })
  }
  // The app may have ended before it heard of it.
  if (survey?.submitted) dropDraft(`nps/${url}`)
  // Answered or given up; a push only interrupts, and without an answer nobody knows.
  if (survey && !draftNow(`nps/${url}`)) dropDraft('nps-open')
}
