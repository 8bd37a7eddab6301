import type { Plugin, Rollup } from 'vite'

/** Most functions of these files run at the start: browsers that know the hint compile them in the background. */
const eagerFiles = ['index', 'vue', 'home']

/**
 * Runs in the page's head and loads all files of the first page at once. Reads the session from the entry that
 * `src/core/store/persistence.ts` writes. `src/main.ts` waits for the styles marked `data-is-late`.
 */
function loadFirstPage(app: string[], home: string[], homeTexts: Record<string, string>): void {
  const load = (file: string, retries = 0) => {
    const link = document.createElement('link')
    // The same as in the app's own requests, or the browser would load the file twice.
    link.crossOrigin = ''
    link.rel = 'modulepreload'
    link.href = file
    if (file.endsWith('.css')) {
      link.rel = 'stylesheet'
      link.dataset.isLate = ''
      link.addEventListener('load', () => delete link.dataset.isLate)
      // Browsers request an address only once.
      const retry = () => (link.href = `${file}?${retries}`)
      // The file may have gone with a new release: `src/main.ts` must not wait for it forever.
      const giveUp = () => {
        link.remove()
        link.dispatchEvent(new Event('load'))
      }
      link.addEventListener('error', () => (retries-- > 0 ? setTimeout(retry, 1000) : giveUp()))
    }
    document.head.append(link)
  }
  const [script = '', ...others] = app
  // Browsers that know `blocking` don't draw the empty page first.
  const start = { type: 'module', crossOrigin: '', blocking: 'render', src: script }
  // Browsers request a module only once, and without this one the page stays empty: reload.
  const onerror = () => {
    // iOS remembers failed modules across a reload until another request loads them.
    for (const file of app) fetch(file).catch(() => {})
    setTimeout(() => location.reload(), 3000)
  }
  document.head.append(Object.assign(document.createElement('script'), start, { onerror }))
  others.forEach((file) => load(file, 10))
  try {
    if (location.pathname !== '/') return
    if (!/"token":"[^"]/.test(atob(localStorage.getItem('quorvane') ?? ''))) return
    home.forEach((file) => load(file))
    const texts = homeTexts[localStorage.getItem('locale') ?? '']
    if (texts) load(texts)
  } catch {
    // The storage is forbidden: the app loads home itself.
  }
}

/**
 * Lets the page load its first files side by side: the app, which includes the sign-in page, and for signed-in
 * users home. Every further file costs a slow phone 10 ms.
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
        const findChunk = (matches: (chunk: Rollup.OutputChunk) => boolean) => {
          const chunk = chunks.find(matches)
          if (!chunk) throw new Error('The build has no first page')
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
        const app = [...filesOf(findChunk(({ isEntry }) => isEntry))]
        const home = [...filesOf(findChunk(({ name }) => name === 'home'))].filter(
          (file) => !app.includes(file),
        )
        const texts = ['en', 'ky', 'uz'].map((code) => {
          const isTexts = (id: string) => id.endsWith(`virtual:texts/${code}-home`)
          return [code, base + findChunk(({ moduleIds }) => moduleIds.some(isTexts)).fileName]
        })
        const withBase = (files: string[]) => files.map((file) => base + file)
        const parameters = [withBase(app), withBase(home), Object.fromEntries(texts)]
        const list = parameters.map((parameter) => JSON.stringify(parameter)).join(', ')
        const script = `(${loadFirstPage.toString()})(${list})`
        const page = html.replaceAll(
          / *<(script type="module"|link rel="(modulepreload|stylesheet)").*\n/g,
          '',
        )
        return page.replace('</head>', () => `  <script>${script}</script>\n  </head>`)
      },
    },
  }
}
