// @ts-expect-error The build's own way to import late parts; it exists in builds only.
import { __vitePreload as importNow } from 'vite-import-helper'
import { filesArrive } from './code-files'
import { LostCode } from './start-anew'

/** Home asks for a dozen parts of one file: the build's helper would look for its files each time. */
const there = new Set<string>()

/** The network has lost a file since the app has started. */
let isNetworkBad = false

/**
 * In place of the build's own helper. Late code is imported at once, but most browsers never ask again for a
 * module that the network has lost: on a bad one all files come first, which can be repeated.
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
  if (navigator.onLine && !isNetworkBad) {
    try {
      return await run()
    } catch {
      isNetworkBad = true
    }
  }
  await filesArrive(
    missing.map((file) => new URL(import.meta.env.BASE_URL + file, location.href).href),
  )
  return run().catch((error: unknown) => {
    // A fault of the code itself would be there again.
    throw /import|preload/i.test(String(error)) ? new LostCode() : error
  })
}
