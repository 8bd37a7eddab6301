import { OfflineError } from '@/core/offline/offline-error'
import { LostCode } from '@/core/start-anew'
import { t } from '@/core/texts'

async function get(address: string): Promise<void> {
  const answer = await fetch(address).catch(() => {
    throw new OfflineError(t('services.sendQuery.error_message_get'), false)
  })
  // For an address that is no file any more the server answers with the app's page.
  const isPage = answer.headers.get('Content-Type')?.startsWith('text/html')
  if (isPage || answer.status === 404) throw new LostCode()
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`)
  await answer.arrayBuffer()
}

/** Brings files of the app's own code, so that the browser has them when they are imported. */
export async function filesArrive(addresses: string[]): Promise<void> {
  await Promise.all(addresses.map(get))
}
