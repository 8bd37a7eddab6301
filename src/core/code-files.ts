/** A file of the app's own code that the network has lost. */
export class LostCode extends Error {
  override name = 'LostCode'
}

/** A file that the server no longer has: since the app was opened a newer one has taken its place. */
export class GoneCode extends Error {
  override name = 'GoneCode'
}

async function get(address: string): Promise<void> {
  const answer = await fetch(address).catch(() => {
    throw new LostCode(address)
  })
  // For an address that is no file the server answers with the app's page.
  const isPage = answer.headers.get('Content-Type')?.startsWith('text/html')
  if (isPage || answer.status === 404) throw new GoneCode(address)
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`)
  await answer.arrayBuffer()
}

/**
 * The code of a late part is imported at once. When the network has lost a file of it, a release build
 * fetches all of them before it tries again: an import that fails twice would fail for the same file.
 */
export async function filesArrive(addresses: string[]): Promise<void> {
  await Promise.all(addresses.map(get))
}
