// @ts-expect-error The build's own way to import late parts; it exists in builds only.
import { __vitePreload as importNow } from 'vite-import-helper'
import { fetchFile, filesArrive } from './code-files'
import { isFirstRenderDone } from './first-render'
import { isNative } from './phone/app'
import { ChunkLoadError, offerReload } from './reload'

/** Home asks for a dozen parts of one file: the build's helper would look for its files each time. */
const there = new Set<string>()

/** The network has gone or has lost a file since the app has started. */
let isNetworkBad = false
addEventListener('offline', () => (isNetworkBad = true))

let lastTap = 0
addEventListener('click', () => (lastTap = Date.now()), true)

/** Somebody looks at the place where it is missing. What comes behind the first screen may take its time. */
function isAwaited(): boolean {
  const isStart = !document.querySelector('#app > *') || !isFirstRenderDone()
  return isStart || Date.now() - lastTap < 1000
}

/**
 * In place of the build's own helper. Many browsers never ask again for a module that the network has lost:
 * its files come first, which can be repeated. Only on a good network is what somebody waits for imported at
 * once, which takes half the time. The packed app has its files at hand.
 */
export async function __vitePreload<Part>(
  load: () => Promise<Part>,
  files: string[] = [],
  importer?: string,
): Promise<Part> {
  const missing = files.filter((file) => !there.has(file))
  if (missing.length === 0) return load()
  const run = async () => {
    const part: Part = await importNow(load, files, importer)
    for (const file of files) there.add(file)
    return part
  }
  if (isNative() || (isAwaited() && navigator.onLine && !isNetworkBad)) {
    try {
      return await run()
    } catch {
      isNetworkBad = true
    }
  }
  const addresses = missing.map(
    (file) => new URL(import.meta.env.BASE_URL + file, location.href).href,
  )
  const arrive = () => filesArrive(addresses)
  await arrive().catch(arrive)
  return run().catch(async (error: unknown) => {
    // A fault of the code itself would be there again.
    if (!/import|preload/i.test(String(error))) throw error
    // Imports ask the server, too. If the network has gone since, this throws: a reload would end the app.
    await Promise.all(addresses.map(fetchFile))
    // A page starts anew by itself. Whoever hasn't tapped for it would never learn what is missing.
    setTimeout(offerReload)
    throw new ChunkLoadError()
  })
}
