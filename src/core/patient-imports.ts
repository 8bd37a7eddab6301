// @ts-expect-error The build tool's helper for dynamic imports, which exists in builds only.
import { __vitePreload as importNow } from 'vite-import-helper'
import { fetchFile, prefetchFiles } from './code-files'
import { isFirstRenderDone } from './first-render'
import { isNative } from './phone/app'
import { ChunkLoadError, offerReload } from './reload'

/** Loaded files. The build tool's helper would search the page for them with every import. */
const loaded = new Set<string>()

/** How Chrome and Firefox, Safari and the build tool's helper report a file that couldn't be loaded. */
const loadFailure = /dynamically imported module|Importing a module script|Unable to preload/

/** The network has failed since the start. */
let isNetworkBad = false
addEventListener('offline', () => (isNetworkBad = true))

let lastTap = 0
addEventListener('click', () => (lastTap = Date.now()), true)

/** Whether the user waits for the import: at the start or just after a tap. */
function isUrgent(): boolean {
  const isStart = !document.querySelector('#app > *') || !isFirstRenderDone()
  return isStart || Date.now() - lastTap < 1000
}

/**
 * Replaces the build tool's helper. Many browsers never request a module again whose import has failed. So
 * its files are fetched first, which can be repeated. On a good network urgent modules are imported at once,
 * which takes half the time; so are all modules of the packed app, whose files are on the phone.
 */
export async function __vitePreload<Part>(
  load: () => Promise<Part>,
  files: string[] = [],
  importer?: string,
): Promise<Part> {
  const missing = files.filter((file) => !loaded.has(file))
  if (missing.length === 0) return load()
  const run = async () => {
    const part: Part = await importNow(load, files, importer)
    for (const file of files) loaded.add(file)
    return part
  }
  if (isNative() || (isUrgent() && navigator.onLine && !isNetworkBad)) {
    try {
      return await run()
    } catch {
      isNetworkBad = true
    }
  }
  const addresses = missing.map(
    (file) => new URL(import.meta.env.BASE_URL + file, location.href).href,
  )
  const prefetch = () => prefetchFiles(addresses)
  // A second try: phones lose requests while they change networks.
  await prefetch().catch(prefetch)
  return run().catch(async (error: unknown) => {
    // An error in the module itself.
    if (!loadFailure.test(String(error))) throw error
    // Throws if the network has failed meanwhile: then a reload would end the app.
    await Promise.all(addresses.map(fetchFile))
    // Callers may ignore errors of background imports, so the reload is offered here.
    setTimeout(offerReload)
    throw new ChunkLoadError()
  })
}
