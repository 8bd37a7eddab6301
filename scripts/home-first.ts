import type { Plugin, Rollup } from 'vite'

const homePage = '/src/modules/core/dashboard/pages/HomePage.vue'
const texts = (language: string) => `/src/modules/texts/${language}.ts`

/** Runs in the page before anything else; the record's format is that of `src/core/store/persistence.ts`. */
function fetchHome(files: string[], textFiles: Record<string, string>): void {
  try {
    const isSignedIn = /"token":"[^"]/.test(atob(localStorage.getItem('quorvane') ?? ''))
    if (!isSignedIn || location.pathname !== '/') return
    // What a language lacks comes from Russian: the first page waits for both.
    const texts = new Set([textFiles.ru, textFiles[localStorage.getItem('locale') ?? 'ru']])
    for (const file of [...files, ...texts]) {
      if (!file) continue
      const link = document.createElement('link')
      link.href = file
      // As the app asks for them, or they would be fetched twice.
      link.crossOrigin = ''
      if (file.endsWith('.css')) {
        link.rel = 'preload'
        link.as = 'style'
      } else link.rel = 'modulepreload'
      document.head.append(link)
    }
  } catch {
    // A forbidden storage: home comes when the app asks for it.
  }
}

/** For whoever is signed in, home's code comes side by side with the app's own, not after it. */
export function homeFirst(): Plugin {
  let base = '/'
  return {
    name: 'home-first',
    apply: 'build',
    configResolved: (config) => void (base = config.base),
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const chunkOf = (module: string) =>
          chunks.find(({ moduleIds }) => moduleIds.some((id) => id.split('?')[0]!.endsWith(module)))
        const home = chunkOf(homePage)
        const entry = chunks.find(({ isEntry }) => isEntry)
        if (!home || !entry) throw new Error('The build holds no home page')

        const filesOf = (chunk: Rollup.OutputChunk, known = new Set<string>()): Set<string> => {
          if (known.has(chunk.fileName)) return known
          known.add(chunk.fileName)
          for (const style of chunk.viteMetadata?.importedCss ?? []) known.add(style)
          for (const name of chunk.imports) {
            const imported = bundle[name]
            if (imported?.type === 'chunk') filesOf(imported, known)
          }
          return known
        }
        const there = filesOf(entry)
        const files = [...filesOf(home)]
          .filter((file) => !there.has(file))
          .map((file) => base + file)
        const textFiles = Object.fromEntries(
          ['ru', 'en', 'ky', 'uz'].map((code) => [code, base + chunkOf(texts(code))!.fileName]),
        )
        const script = `(${fetchHome.toString()})(${JSON.stringify(files)}, ${JSON.stringify(textFiles)})`
        // Before the first style sheet: a script behind one waits for it.
        const place = '<script type="module"'
        if (!html.includes(place)) throw new Error('The page names its script in another way')
        return html.replace(place, () => `<script>${script}</script>\n    ${place}`)
      },
    },
  }
}
