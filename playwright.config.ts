import { defineConfig } from '@playwright/test'
import type { ListManner } from './portal/manners'
import { findBrowser } from './scripts/install.mjs'

/** Several can run side by side, each with its own build and port. */
const { JOURNEY_PORT: port = '8101', JOURNEY_BUILD: build = 'dist' } = process.env

/** Slows the processor so many times: journeys are faster than the app then. */
const slowness = Number(process.env.JOURNEY_SLOWNESS ?? 1)
/** Pauses after each step, in ms: the app is faster than the journey then. */
const pause = Number(process.env.JOURNEY_PAUSE ?? 0)
const slowdown = Math.max(slowness, pause ? 3 : 1)

/** How the mock portal orders and pages its lists: `PORTAL_LISTS=reversed,short`. */
const lists = process.env.PORTAL_LISTS?.split(',') as ListManner[] | undefined

/** Set by `npm test`. */
const isCheck = Boolean(process.env.CI)

/** The time zone of the phone, the mock portal and the journeys, whatever that of this machine. */
const timezoneId = 'Europe/Moscow'
process.env.TZ = timezoneId

/** Journeys of users through the release build, on a phone, against the mock portal. */
export default defineConfig<{ slowness: number; lists: readonly ListManner[] }>({
  testDir: 'tests',
  fullyParallel: true,
  workers: isCheck ? '75%' : undefined,
  forbidOnly: isCheck,
  // A busy machine may be too slow once. The summary names such journeys as flaky.
  retries: isCheck ? 1 : 0,
  maxFailures: isCheck ? 25 : 0,
  reporter: 'list',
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
    // Without transitions: a page that fades out would be found beside the next one.
    contextOptions: { reducedMotion: 'reduce' },
    locale: 'ru-RU',
    timezoneId,
    screenshot: 'only-on-failure',
    trace: 'on-first-retry',
    launchOptions: {
      // As in older web views: a module that failed to load is never requested again.
      args: ['--disable-blink-features=ModuleMapDoNotCacheFailedFetch'],
      executablePath: findBrowser(),
      slowMo: pause,
    },
  },
})
