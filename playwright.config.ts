import { existsSync } from 'node:fs'
import { defineConfig } from '@playwright/test'
import type { ListManner } from './portal/manners'

/** Journeys can run side by side, each with a build and a port of its own. */
const { JOURNEY_PORT: port = '8101', JOURNEY_BUILD: build = 'dist' } = process.env

/**
 * Both ends of the machines that journeys run on. The processor that is slowed so many times: a journey
 * is ahead of the app. The pause in ms after each step: the app has long done what a journey looks at.
 */
const slowness = Number(process.env.JOURNEY_SLOWNESS ?? 1)
const pause = Number(process.env.JOURNEY_PAUSE ?? 0)
const slowdown = Math.max(slowness, pause ? 3 : 1)

/** Portals order and page their lists as they like: `PORTAL_LISTS=reversed,short`. */
const lists = process.env.PORTAL_LISTS?.split(',') as ListManner[] | undefined

/** The first is made for tests and needs less of the processor. */
const browsers = ['/usr/bin/chromium-headless-shell', '/usr/bin/chromium']

/** Set by `npm test`, which runs them all. */
const isCheck = Boolean(process.env.CI)

/** Journeys of users through the release build, on a phone, against the mock portal. */
export default defineConfig<{ slowness: number; lists: readonly ListManner[] }>({
  testDir: 'tests',
  fullyParallel: true,
  workers: isCheck ? '75%' : undefined,
  forbidOnly: isCheck,
  // A busy machine may be late once; what passes only then is named at the end.
  retries: isCheck ? 1 : 0,
  maxFailures: isCheck ? 25 : 0,
  reporter: [['list'], ['./scripts/unsteady.ts']],
  timeout: 60_000 * slowdown,
  expect: { timeout: (isCheck ? 12_000 : 7_000) * slowness },
  webServer: {
    command: `vite preview --outDir ${build} --port ${port} --strictPort --bypass-lock`,
    port: Number(port),
    reuseExistingServer: !isCheck,
  },
  use: {
    slowness,
    lists: lists ?? [],
    baseURL: `http://localhost:${port}`,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    // Pages and windows that fade beside the next one would be found, too.
    contextOptions: { reducedMotion: 'reduce' },
    locale: 'ru-RU',
    timezoneId: 'Europe/Moscow',
    screenshot: 'only-on-failure',
    trace: 'on-first-retry',
    launchOptions: {
      // Older web views, and other browsers, never ask again for a module that the network has lost.
      args: ['--disable-blink-features=ModuleMapDoNotCacheFailedFetch'],
      executablePath: process.env.CHROMIUM || browsers.find((path) => existsSync(path)),
      slowMo: pause,
    },
  },
})
