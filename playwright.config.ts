import { defineConfig } from '@playwright/test'

/** Journeys can run side by side, each with a build and a port of its own. */
const { JOURNEY_PORT: port = '8101', JOURNEY_BUILD: build = 'dist' } = process.env

/** Journeys of users through the release build, on a phone, against the stand-in portal. */
export default defineConfig({
  testDir: 'tests',
  fullyParallel: true,
  workers: process.env.CI ? 6 : undefined,
  forbidOnly: Boolean(process.env.CI),
  reporter: process.env.CI ? 'line' : 'list',
  timeout: 60_000,
  expect: { timeout: 7_000 },
  webServer: {
    command: `vite preview --outDir ${build} --port ${port} --strictPort --bypass-lock`,
    port: Number(port),
    reuseExistingServer: !process.env.CI,
  },
  use: {
    baseURL: `http://localhost:${port}`,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    // Pages that fade over one another would be found twice.
    contextOptions: { reducedMotion: 'reduce' },
    locale: 'ru-RU',
    timezoneId: 'Europe/Moscow',
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: process.env.CHROMIUM || '/usr/bin/chromium' },
  },
})
