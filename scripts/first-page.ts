import type { Plugin, Rollup } from 'vite'

/** What home shows on its first screen, with the words for it. All that these need comes in the same file. */
export const homeParts =
  /[\\/:]((MobileLayout|HomePage|Qv(SlideBanners|MiniWidget\w*|NewPosts|IndexHappinessBanner|MessengerButton))\.vue|texts[\\/](dates\.ts|ru-home))$/

/** What it usually has below that. */
export const belowHome = /[\\/](dashboard[\\/]components[\\/]\w+|Qv(\w+Widget|NewsList))\.vue$/

/**
 * Files most of which run at once: a browser that knows the mark compiles them in the background instead of
 * function by function while somebody waits.
 */
const runsAtOnce = /^(index|vue|home)$/

/** Runs in the page before the app; the record's format is that of `src/core/store/persistence.ts`. */
function fetchHome(files: string[], textFiles: Record<string, string>): void {
  try {
    if (location.pathname !== '/') return
    if (!/"token":"[^"]/.test(atob(localStorage.getItem('quorvane') ?? ''))) return
    const texts = textFiles[localStorage.getItem('locale') ?? '']
    for (const file of texts ? [...files, texts] : files) {
      const link = document.createElement('link')
      link.href = file
      // As the app asks for them, or they would be fetched twice.
      link.crossOrigin = ''
      link.rel = 'modulepreload'
      if (file.endsWith('.css')) {
        link.rel = 'preload'
        link.as = 'style'
        // Behind the app's own, and there when the page is drawn: it would else wait for them just then.
        const use = () => document.head.append(Object.assign(link, { rel: 'stylesheet' }))
        link.addEventListener('load', use, { once: true })
      }
      document.head.append(link)
    }
  } catch {
    // A forbidden storage: the page comes when the app asks for it.
  }
}

/**
 * The sign-in page is part of the app's own files. Home has one more, for whoever is signed in, which comes side
 * by side with them, not after them. Every further file would cost a slow phone a hundredth of a second.
 */
export function firstPage(): Plugin {
  let base = '/'
  return {
    name: 'first-page',
    apply: 'build',
    configResolved: (config) => void (base = config.base),
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type === 'chunk' && runsAtOnce.test(file.name))
            file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
        }
      },
    },
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const chunkOf = (isMeant: (chunk: Rollup.OutputChunk) => boolean) => {
          const chunk = chunks.find(isMeant)
          if (!chunk) throw new Error('The build lacks a first page')
          return chunk
        }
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
        const there = filesOf(chunkOf(({ isEntry }) => isEntry))
        const home = [...filesOf(chunkOf(({ name }) => name === 'home'))]
          .filter((file) => !there.has(file))
          .map((file) => base + file)
        const textFiles = Object.fromEntries(
          ['en', 'ky', 'uz'].map((code) => {
            const isMeant = (id: string) => id.endsWith(`virtual:texts/${code}-home`)
            return [code, base + chunkOf(({ moduleIds }) => moduleIds.some(isMeant)).fileName]
          }),
        )
        const given = [home, textFiles].map((one) => JSON.stringify(one)).join(', ')
        // After the app's scripts, which are larger, and before the first style sheet, for which it would wait.
        const place = '<link rel="stylesheet"'
        if (!html.includes(place)) throw new Error('The page names its styles in another way')
        return html.replace(
          place,
          () => `<script>(${fetchHome.toString()})(${given})</script>\n    ${place}`,
        )
      },
    },
  }
}
