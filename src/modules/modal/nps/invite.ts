import { draftNow, keepDraft } from '@/core/drafts/drafts'
import { sendQuery } from '@/core/offline/send-query'
import { openWindow } from '@/ui/windows/open-window'
import { useNpsStore } from './store'

const lastAsked = 'nps-asked'

/**
 * Opens a survey over the page that it is about. One that was answered, or that the portal has only a page
 * of its own for, leaves that page alone.
 */
export async function askForRatings(url: string): Promise<void> {
  const [survey, window] = await Promise.all([
    sendQuery('post', useNpsStore().getNpsByUrl, { url }),
    import('./components/ModalNps.vue'),
  ]).catch(() => [])
  if (!window || !survey?.questions?.length || survey.submitted) return
  keepDraft(lastAsked, url)
  await openWindow(window.default, { propsNps: { ...survey, url } })
}

/** Nothing else leads back to ratings that were begun when the phone ended the app. */
export async function askAgain(): Promise<void> {
  const url = draftNow(lastAsked)
  if (typeof url === 'string' && draftNow(`nps/${url}`)) await askForRatings(url)
}
