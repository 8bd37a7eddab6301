import type { Plugin, Rollup } from 'vite'

/** Most functions of these files run at the start: browsers that know the hint compile them in the background. */
const eagerFiles = ['index', 'vue', 'home']

/**
 * Runs in the page's head; the record's format is that of `src/core/store/persistence.ts`. `src/main.ts` waits
 * for the styles.
 */
function askForApp(app: string[], home: string[], homeTexts: Record<string, string>): void {
  const ask = (file: string, moreTries = 0) => {
    const link = document.createElement('link')
    // As the app asks for them, or they would be fetched twice.
    link.crossOrigin = ''
    link.rel = 'modulepreload'
    link.href = file
    if (file.endsWith('.css')) {
      link.rel = 'stylesheet'
      link.dataset.isLate = ''
      link.addEventListener('load', () => delete link.dataset.isLate)
      // Browsers ask once for an address.
      const askAgain = () => (link.href = `${file}?${moreTries}`)
      // A newer app may have taken their place: nobody waits for them for ever, and the app asks for home's itself.
      const giveUp = () => {
        link.remove()
        link.dispatchEvent(new Event('load'))
      }
      link.addEventListener('error', () =>
        moreTries-- > 0 ? setTimeout(askAgain, 1000) : giveUp(),
      )
    }
    document.head.append(link)
  }
  const [script = '', ...others] = app
  // A phone that has nothing to show yet needn't draw it: some browsers wait for what blocks that.
  const start = { type: 'module', crossOrigin: '', blocking: 'render', src: script }
  // Without it the page stays empty, and browsers ask once for a module.
  const onerror = () => {
    // iPhones remember over the new start what got lost on the way to it, until somebody else asks for it.
    for (const file of app) fetch(file).catch(() => {})
    setTimeout(() => location.reload(), 3000)
  }
  document.head.append(Object.assign(document.createElement('script'), start, { onerror }))
  // A page without them is of no use.
  others.forEach((file) => ask(file, 10))
  try {
    if (location.pathname !== '/') return
    if (!/"token":"[^"]/.test(atob(localStorage.getItem('quorvane') ?? ''))) return
    home.forEach((file) => ask(file))
    const texts = homeTexts[localStorage.getItem('locale') ?? '']
    if (texts) ask(texts)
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
          if (file.type === 'chunk' && eagerFiles.includes(file.name))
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
        const app = [...filesOf(chunkOf(({ isEntry }) => isEntry))]
        const home = [...filesOf(chunkOf(({ name }) => name === 'home'))].filter(
          (file) => !app.includes(file),
        )
        const texts = ['en', 'ky', 'uz'].map((code) => {
          const isMeant = (id: string) => id.endsWith(`virtual:texts/${code}-home`)
          return [code, base + chunkOf(({ moduleIds }) => moduleIds.some(isMeant)).fileName]
        })
        const withBase = (files: string[]) => files.map((file) => base + file)
        const given = [withBase(app), withBase(home), Object.fromEntries(texts)]
        const script = `(${askForApp.toString()})(${given.map((one) => JSON.stringify(one)).join(', ')})`
        const page = html.replaceAll(
          / *<(script type="module"|link rel="(modulepreload|stylesheet)").*\n/g,
          '',
        )
        return page.replace('</head>', () => `  <script>${script}</script>\n  </head>`)
      },
    },
  }
}
