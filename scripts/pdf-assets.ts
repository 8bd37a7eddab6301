import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

const folders = ['cmaps', 'standard_fonts', 'wasm', 'iccs']
const home = fileURLToPath(new URL('../node_modules/pdfjs-dist/', import.meta.url))

/**
 * Serves the PDF viewer's fonts, character maps and image decoders under /pdf/. The viewer loads them by name
 * when a document needs one.
 */
export function pdfAssets(): Plugin {
  const names = new Set(
    folders.flatMap((folder) => readdirSync(home + folder).map((name) => `${folder}/${name}`)),
  )
  return {
    name: 'pdf-assets',
    configureServer({ middlewares }) {
      middlewares.use('/pdf/', (request, response, next) => {
        const name = request.url?.slice(1) ?? ''
        if (!names.has(name)) return next()
        if (name.endsWith('.wasm')) response.setHeader('Content-Type', 'application/wasm')
        response.end(readFileSync(home + name))
      })
    },
    generateBundle() {
      for (const name of names) {
        this.emitFile({ type: 'asset', fileName: `pdf/${name}`, source: readFileSync(home + name) })
      }
    },
  }
}
