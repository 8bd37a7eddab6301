import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

const helper = '\0vite/preload-helper.js'
const replacement = fileURLToPath(new URL('../src/core/patient-imports.ts', import.meta.url))

/**
 * Replaces the build tool's helper for dynamic imports by `src/core/patient-imports.ts`, which retries files
 * that a bad network has lost. Check it after every update of the build tool.
 */
export function patientImports(): Plugin {
  return {
    name: 'patient-imports',
    apply: 'build',
    enforce: 'pre',
    config: () => ({
      build: {
        modulePreload: {
          // By default the helper isn't told the name of a file without dependencies.
          resolveDependencies: (file, files) => (files.length > 0 ? files : [file]),
        },
      },
    }),
    resolveId(source, importer) {
      if (source === 'vite-import-helper') return helper
      return source === helper && importer !== replacement ? replacement : undefined
    },
  }
}
