/** Every file of the app's code that is on its way or here; the first page names those it came with. */
const known = new Map<string, Promise<void> | undefined>()
for (const file of document.querySelectorAll<HTMLElement>('link[rel=modulepreload], script[src]'))
  known.set('href' in file ? String(file.href) : (file as HTMLScriptElement).src, undefined)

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
