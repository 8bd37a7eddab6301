import { defineConfig } from '@playwright/test'

/** Journeys of users through the release build, on a phone, against the stand-in portal. */
export default defineConfig({
  testDir: 'tests',
  fullyParallel: true,
  workers: process.env.CI ? 6 : undefined,
  forbidOnly: Boolean(process.env.CI),
  reporter: process.env.CI ? 'line' : 'list',
  timeout: 30_000,
  expect: { timeout: 7_000 },
  webServer: {
    command: 'vite preview --port 8101 --strictPort --bypass-lock',
    port: 8101,
    reuseExistingServer: !process.env.CI,
  },
  use: {
    baseURL: 'http://localhost:8101',
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'ru-RU',
    timezoneId: 'Europe/Moscow',
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: process.env.CHROMIUM || '/usr/bin/chromium' },
  },
})
