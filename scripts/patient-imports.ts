import type { Plugin } from 'vite'

/** Late parts of the app that a bad network has lost are asked for again: see `src/core/code-files.ts`. */
export function patientImports(): Plugin {
  const start = 'export const __vitePreload ='
  return {
    name: 'patient-imports',
    apply: 'build',
    config: () => ({
      build: {
        modulePreload: {
          // A file that needs no other isn't named otherwise.
          resolveDependencies: (file, files) => (files.length > 0 ? files : [file]),
        },
      },
    }),
    transform: {
      filter: { id: /vite\/preload-helper/ },
      handler(code) {
        if (!code.includes(start)) this.error('Vite wraps imports in another way than it did.')
        return `import { filesArrive } from '/src/core/code-files.ts'
          ${code.replace(start, 'const importNow =')}
          export async function __vitePreload(load, files = [], importer) {
            try {
              return await importNow(load, files, importer)
            } catch {
              const code = files.filter((file) => file.endsWith('.js'))
              await filesArrive(code.map((file) => new URL(assetsURL(file, importer), location.href).href))
              return importNow(load, files, importer)
            }
          }`
      },
    },
  }
}
