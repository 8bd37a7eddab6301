import { Failure } from '@/core/failure'
import { OfflineError } from '@/core/offline/offline-error'
import { ChunkLoadError } from '@/core/reload'
import { t } from '@/core/texts'

/** The network has lost a file of the app's code. */
export class CodeOfflineError extends OfflineError {
  constructor() {
    super(t('services.sendQuery.error_message_get'), false)
  }
}

function disconnected(): never {
  throw new CodeOfflineError()
}

export async function fetchFile(address: string): Promise<void> {
  const answer = await fetch(address).catch(disconnected)
  // For an address that is no file any more the server answers with the app's page.
  const isPage = answer.headers.get('Content-Type')?.startsWith('text/html')
  if (isPage || answer.status === 404) throw new ChunkLoadError()
  if (!answer.ok) throw new Failure(`${address}: ${answer.status}`)
  // The network may go in the middle of a file.
  await answer.arrayBuffer().catch(disconnected)
}

const asked = new Map<string, Promise<void>>()

/** Home asks for a dozen parts of one file at a time. */
function getOnce(address: string): Promise<void> {
  const known = asked.get(address)
  if (known) return known
  const asking = fetchFile(address)
  asked.set(address, asking)
  asking.catch(() => asked.delete(address))
  return asking
}

/** Brings files of the app's own code, so that the browser has them when they are imported. */
export async function filesArrive(addresses: string[]): Promise<void> {
  await Promise.all(addresses.map(getOnce))
}
