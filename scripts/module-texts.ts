import { readFileSync, readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { homeModules } from './home-files.ts'

const prefix = 'virtual:texts/'
const modules = fileURLToPath(new URL('../src/modules/', import.meta.url))

function readTexts(file: string): Record<string, { module?: object }> {
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch (error) {
    throw new Error(`${file}: ${(error as Error).message}`, { cause: error })
  }
}

/**
 * Joins the texts of all modules into two files a language. `ru-home` has those of the modules on home, and
 * for the menu every module's title, as `blogs.module.title`. `ru-others` has the rest.
 */
export function moduleTexts(): Plugin {
  return {
    name: 'module-texts',
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}` : undefined),
    load(id) {
      if (!id.startsWith(`\0${prefix}`)) return undefined
      const [language, part] = id.slice(prefix.length + 1).split('-')
      const texts: Record<string, unknown> = {}
      for (const path of readdirSync(modules, { recursive: true, encoding: 'utf8' })) {
        if (!path.endsWith(`${language}.json`)) continue
        const file = modules + path
        this.addWatchFile(file)
        const own = readTexts(file)
        const isOnHome = homeModules.includes(path.replaceAll('\\', '/').split('/texts/')[0]!)
        if (isOnHome === (part === 'home')) Object.assign(texts, own)
        else if (part === 'home') {
          for (const [name, { module }] of Object.entries(own)) if (module) texts[name] = { module }
        }
      }
      // Browsers parse JSON much faster than the same object as code.
      return `export default JSON.parse(${JSON.stringify(JSON.stringify(texts))})`
    },
    /** Loads new text files while `npm start` runs. */
    hotUpdate({ type, file }) {
      if (type !== 'create' || !/[\\/]texts[\\/]\w+\.json$/.test(file)) return undefined
      return [...this.environment.moduleGraph.idToModuleMap.values()].filter(({ id }) =>
        id?.startsWith(`\0${prefix}`),
      )
    },
  }
}
