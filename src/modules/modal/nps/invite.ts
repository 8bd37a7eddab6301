import { draftNow, dropDraft, keepDraft } from '@/core/drafts/drafts'
import { latest } from '@/core/latest'
import { sendQuery } from '@/core/offline/send-query'
import { modalsStack, removeModal } from '@/core/windows/stack'
import { openWindow } from '@/ui/windows/open-window'
import { useNpsStore } from './store'

/** By address. After a restart a survey may be restored and requested by a push at the same time. */
const requests: Record<string, ReturnType<typeof latest>> = {}

/** After a restart: reopens the unfinished survey, unless a push has requested one meanwhile. */
export async function restoreSurvey(): Promise<void> {
  const url = draftNow('nps-open')
  if (url && Object.keys(requests).length === 0) await askForRatings(String(url))
}

/** Opens a survey over the current page, unless it is answered already or has no questions for the app. */
export async function askForRatings(url: string): Promise<void> {
  const isNewest = (requests[url] ??= latest()).start()
  const [survey, window] = await Promise.all([
    sendQuery('post', useNpsStore().getNpsByUrl, { url }),
    import('./components/ModalNps.vue'),
  ]).catch(() => [])
  if (!isNewest()) return
  if (window && survey?.questions.length && !survey.submitted) {
    keepDraft('nps-open', url)
    // The push may have come just before the restored survey opened.
    for (const item of modalsStack.filter(({ component }) => component === window.default))
      removeModal(item)
    void openWindow(window.default, { propsNps: { ...survey, url } })
    return
  }
  // The answers were sent, but the app was closed before the portal's answer.
  if (survey?.submitted) dropDraft(`nps/${url}`)
  if (survey && !draftNow(`nps/${url}`)) dropDraft('nps-open')
}
