import type { Plugin, Rollup } from 'vite'

/** The pages on which the app starts, each with the parts that it shows by name only. */
const pages = {
  'sign-in': /[\\/]account[\\/]pages[\\/]LoginPage\.vue$/,
  home: /[\\/]((MobileLayout|dashboard[\\/](components|pages)[\\/]\w+|Qv(\w*Widget\w*|NewsList|IndexHappinessBanner|MessengerButton))\.vue|texts[\\/]dates\.ts)$/,
}

/**
 * Files most of which run at once: a browser that knows the mark compiles them in the background instead of
 * function by function while somebody waits.
 */
const runsAtOnce = /^(index|vue|both|home|sign-in)$/

/** Hands on what others need one by one: whoever imports it needs the words, and only home the dates. */
const isCounter = (id: string) => /[\\/]core[\\/]texts[\\/]index\.ts$/.test(id)

const texts = (language: string) => `virtual:texts/${language}-home`

/** By module: the file in which it comes. */
const files = new Map<string, string>()
export const fileOfFirstPage = (id: string): string | null => files.get(id) ?? null

/** Runs in the page before anything else; the record's format is that of `src/core/store/persistence.ts`. */
function fetchFirst(signIn: string[], home: string[], textFiles: Record<string, string>): void {
  try {
    const isSignedIn = /"token":"[^"]/.test(atob(localStorage.getItem('quorvane') ?? ''))
    if (isSignedIn && location.pathname !== '/') return
    const homeTexts = textFiles[localStorage.getItem('locale') ?? 'ru']
    for (const file of isSignedIn ? [...home, homeTexts] : signIn) {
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
    // A forbidden storage: the page comes when the app asks for it.
  }
}

/**
 * What a start needs beside the app itself comes as one file for each first page and one for what both
 * need (`fileOfFirstPage` names them to the build), side by side with the app's own, not after it.
 */
export function firstPages(): Plugin {
  let base = '/'
  return {
    name: 'first-pages',
    apply: 'build',
    configResolved: (config) => void (base = config.base),
    buildEnd() {
      files.clear()
      const ids = [...this.getModuleIds()]
      for (const [name, isMeant] of Object.entries(pages)) {
        const needed = new Set(ids.filter((id) => isMeant.test(id)))
        // What is added on the way is gone through as well.
        for (const id of needed) {
          files.set(id, files.has(id) ? 'both' : name)
          if (isCounter(id)) continue
          for (const next of this.getModuleInfo(id)?.importedIds ?? []) needed.add(next)
        }
      }
    },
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
        const there = filesOf(chunks.find(({ isEntry }) => isEntry)!)
        // By its name: what a page shares with the app's first file is found there.
        const [signIn, home] = ['sign-in', 'home'].map((page) =>
          [...filesOf(chunkOf(({ name }) => name === page))]
            .filter((file) => !there.has(file))
            .map((file) => base + file),
        )
        const textFiles = Object.fromEntries(
          ['ru', 'en', 'ky', 'uz'].map((code) => [
            code,
            base +
              chunkOf(({ moduleIds }) => moduleIds.some((id) => id.endsWith(texts(code)))).fileName,
          ]),
        )
        const given = [signIn, home, textFiles].map((one) => JSON.stringify(one)).join(', ')
        // Before the first style sheet: a script behind one waits for it.
        const place = '<script type="module"'
        if (!html.includes(place)) throw new Error('The page names its script in another way')
        return html.replace(
          place,
          () => `<script>(${fetchFirst.toString()})(${given})</script>\n    ${place}`,
        )
      },
    },
  }
}
