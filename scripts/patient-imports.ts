import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

const helper = '\0vite/preload-helper.js'
const ours = fileURLToPath(new URL('../src/core/patient-imports.ts', import.meta.url))

/**
 * Late parts of the app that a bad network has lost are asked for again: the app's imports go through
 * `src/core/patient-imports.ts`, which stands before the build's own helper.
 */
export function patientImports(): Plugin {
  return {
    name: 'patient-imports',
    apply: 'build',
    enforce: 'pre',
    config: () => ({
      build: {
        modulePreload: {
          // A file that needs no other isn't named otherwise.
          resolveDependencies: (file, files) => (files.length > 0 ? files : [file]),
        },
      },
    }),
    resolveId(source, importer) {
      if (source === 'vite-import-helper') return helper
      return source === helper && importer !== ours ? ours : undefined
    },
  }
}
