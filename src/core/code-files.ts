import { Failure } from '@/core/failure'
import { OfflineError } from '@/core/offline/offline-error'
import { ChunkLoadError } from '@/core/reload'
import { t } from '@/core/texts'

/** A code file couldn't load because the network has failed. */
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
  // For a missing file the server may answer with the app's page.
  const isPage = answer.headers.get('Content-Type')?.startsWith('text/html')
  if (isPage || answer.status === 404) throw new ChunkLoadError()
  if (!answer.ok) throw new Failure(`${address}: ${answer.status}`)
  // The network may fail in the middle of a file.
  await answer.arrayBuffer().catch(disconnected)
}

const requests = new Map<string, Promise<void>>()

/** Shares running requests, as home imports a dozen components from the same file at once. */
function fetchOnce(address: string): Promise<void> {
  const known = requests.get(address)
  if (known) return known
  const request = fetchFile(address)
  requests.set(address, request)
  request.catch(() => requests.delete(address))
  return request
}

/** Loads code files into the browser's cache before they are imported. */
export async function prefetchFiles(addresses: string[]): Promise<void> {
  await Promise.all(addresses.map(fetchOnce))
}
