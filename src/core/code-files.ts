const first = document.querySelectorAll<HTMLLinkElement & HTMLScriptElement>(
  'link[rel=modulepreload], script[src]',
)
/** Every file of the app's code that is here or on its way, those of the first page included. */
const known = new Map<string, Promise<void>>(
  [...first].map(({ href, src }) => [href || src, Promise.resolve()]),
)

async function get(address: string): Promise<void> {
  const answer = await fetch(address)
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`)
  await answer.arrayBuffer()
}

/**
 * Most browsers ask only once for a module: what a bad network has lost stays lost until the app
 * starts anew. A release build therefore fetches the files of a late part before it imports them, and
 * can ask again.
 */
export async function filesArrive(addresses: string[]): Promise<void> {
  await Promise.all(
    addresses.map((address) => {
      if (known.has(address)) return known.get(address)
      const coming = get(address)
      known.set(address, coming)
      coming.catch(() => known.delete(address))
      return coming
    }),
  )
}
