// @ts-expect-error The build's own way to import late parts; it exists in builds only.
import { __vitePreload as importNow } from 'vite-import-helper'
import { filesArrive } from './code-files'

/** Home asks for a dozen parts of one file: the build's helper would look for its files each time. */
const there = new Set<string>()

/** In place of the build's own helper: what a bad network has lost is asked for once more. */
export async function __vitePreload<Part>(
  load: () => Promise<Part>,
  files: string[] = [],
  importer?: string,
): Promise<Part> {
  try {
    if (files.every((file) => there.has(file))) return await load()
    const part = await importNow(load, files, importer)
    for (const file of files) there.add(file)
    return part
  } catch {
    await filesArrive(
      files.map((file) => new URL(import.meta.env.BASE_URL + file, location.href).href),
    )
    return importNow(load, files, importer)
  }
}
