import { CanceledError } from '@/core/portal/http'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'

/** The page that is on its way to the screen. */
let nextPage: string | undefined

export const noteNextPage = (address?: string) => void (nextPage = address)

/**
 * For code that only a new start can bring: a newer app has taken the place of the open one on the server, or
 * the browser doesn't ask again for what the network has lost once. Whoever is on the way to a page goes on
 * there. Anybody else may be writing: they are offered it. The error is quiet, as all is said.
 */
export function startAnew(): CanceledError {
  if (nextPage) location.assign(nextPage)
  else {
    void showToast({
      id: 'start-anew',
      message: t('services.start_anew.message'),
      duration: 15_000,
      buttons: [{ text: t('services.start_anew.start'), handler: () => location.reload() }],
    })
  }
  return new CanceledError('Its code comes with a new start')
}
