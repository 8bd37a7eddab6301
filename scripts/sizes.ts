import { gzipSync } from 'node:zlib'
import type { Plugin, Rollup } from 'vite'

/** The most bytes that the sign-in page may take, packed: scripts, styles and texts. */
const limit = 170_000
const firstPage = 'src/account/pages/LoginPage.vue'

const packed = (source: string | Uint8Array) => gzipSync(source).length
const kb = (bytes: number) => `${(bytes / 1000).toFixed(1)} KB`.padStart(10)

/** Prints the build's size and stops it when the sign-in page is too large. */
export function reportSizes(): Plugin {
  return {
    name: 'report-sizes',
    apply: 'build',
    writeBundle(_options, bundle) {
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
      const entry = chunks.find((chunk) => chunk.isEntry)
      const page = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(firstPage)))
      if (!entry || !page) throw new Error(`The build has no ${firstPage}`)

      const files = new Set<string>()
      const take = (chunk: Rollup.OutputChunk) => {
        if (files.has(chunk.fileName)) return
        files.add(chunk.fileName)
        for (const style of chunk.viteMetadata?.importedCss ?? []) files.add(style)
        for (const name of chunk.imports) {
          const imported = bundle[name]
          if (imported?.type === 'chunk') take(imported)
        }
      }
      take(entry)
      take(page)

      const packedSize = (name: string) => {
        const file = bundle[name]!
        return packed(file.type === 'chunk' ? file.code : file.source)
      }
      const first = [...files].reduce((sum, name) => sum + packedSize(name), 0)
      const scripts = chunks.reduce((sum, { code }) => sum + packed(code), 0)
      console.log(`sign-in page ${kb(first)} packed (limit ${kb(limit).trim()})`)
      console.log(`all scripts  ${kb(scripts)} packed in ${chunks.length} chunks`)
      if (first > limit) {
        const heaviest = [...files].map((name) => [name, packedSize(name)] as const)
        heaviest.sort((a, b) => b[1] - a[1])
        throw new Error(
          `The sign-in page is too large:\n${heaviest.map(([name, size]) => `${kb(size)}  ${name}`).join('\n')}`,
        )
      }
    },
  }
}
