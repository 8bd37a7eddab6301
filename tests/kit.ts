import { build, type Rolldown } from 'vite'
import { test as journey } from './journey'

/**
 * Journeys on the kit's pages (`/kit/…`). Release builds don't have them, so each worker makes a development
 * build and keeps it in memory.
 */
export const test = journey.extend<
  { openKit: (name: string) => Promise<void> },
  { kit: Map<string, Buffer> }
>({
  kit: [
    // oxlint-disable-next-line no-empty-pattern -- the runner reads the fixtures it needs from here
    async ({}, use) => {
      Object.assign(process.env, { NODE_ENV: 'development', VITE_PORTAL_HOST: 'localhost:8200' })
      const built = await build({
        mode: 'development',
        logLevel: 'error',
        build: { write: false, minify: false },
      })
      const { output } = built as Rolldown.RolldownOutput
      const files = output.map((file) => [
        `/${file.fileName}`,
        Buffer.from(file.type === 'chunk' ? file.code : file.source),
      ])
      await use(new Map(files as [string, Buffer][]))
    },
    // The build may take longer than a journey.
    { scope: 'worker', timeout: 180_000 },
  ],
  openKit: async ({ page, kit, signIn, baseURL }, use) => {
    await page.route(`${baseURL}/**`, async (route) => {
      const { pathname } = new URL(route.request().url())
      const path = kit.has(pathname) ? pathname : '/index.html'
      await route.fulfill({ body: kit.get(path), contentType: types[path.split('.').at(-1)!] })
    })
    await use(async (name) => {
      await page.goto('/')
      await signIn()
      await page.waitForURL((url) => url.pathname === '/')
      await page.goto(`/kit/${name}`)
    })
  },
})

const types: Record<string, string> = {
  html: 'text/html',
  js: 'text/javascript',
  css: 'text/css',
  svg: 'image/svg+xml',
}
