import { parseArgs } from 'node:util'
import { chromium } from '@playwright/test'
import { phone, signIn } from './sign-in.mjs'

/**
 * Takes a picture of a page of the app that `npm start` runs:
 *   node scripts/look.mjs /settings settings.png --lang ky --wide --full --do "click:Открыть"
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    lang: { type: 'string' },
    /** Sign-in, as login:password; "nobody" stays signed out. */
    as: { type: 'string', default: 'sokolova:Bereg2024' },
    wide: { type: 'boolean' },
    /** The whole kit page instead of one screen. */
    full: { type: 'boolean' },
    /** Steps before the picture: click:<text>, press:<button>, fill:<label>=<text>, wait:<ms>, scroll:<px>. */
    do: { type: 'string', multiple: true, default: [] },
    app: { type: 'string', default: 'http://localhost:8100' },
  },
})
const [path = '/', file = 'page.png'] = positionals

const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM || '/usr/bin/chromium',
})
const context = await browser.newContext({
  baseURL: values.app,
  locale: 'ru-RU',
  ...(values.wide ? { viewport: { width: 1280, height: 800 } } : phone),
})
const page = await context.newPage()
page.on('pageerror', (error) => console.error('page error:', error.message))
page.on('console', (message) => {
  if (['error', 'warning'].includes(message.type()))
    console.error(`${message.type()}:`, message.text())
})

if (values.as !== 'nobody') await signIn(page, values.as)
if (values.lang && values.as === 'nobody') await page.goto(path)
if (values.lang) await page.evaluate((lang) => localStorage.setItem('locale', lang), values.lang)
await page.goto(path)
await page.waitForLoadState('networkidle')
await page.waitForTimeout(400)

for (const step of values.do) {
  const [kind, rest] = [step.slice(0, step.indexOf(':')), step.slice(step.indexOf(':') + 1)]
  if (kind === 'click') await page.getByText(rest, { exact: true }).first().click()
  if (kind === 'press') await page.getByRole('button', { name: rest }).first().click()
  if (kind === 'fill') await page.getByLabel(rest.split('=')[0]).fill(rest.split('=')[1])
  if (kind === 'wait') await page.waitForTimeout(Number(rest))
  if (kind === 'scroll') await page.mouse.wheel(0, Number(rest))
  await page.waitForTimeout(400)
}

if (values.full) {
  const height = await page.evaluate(async () => {
    const area = await document.querySelector('.qv-page ion-content')?.getScrollElement()
    return area ? area.scrollHeight + 130 : document.body.scrollHeight
  })
  await page.setViewportSize({ width: values.wide ? 1280 : 390, height: Math.min(height, 6000) })
  await page.waitForTimeout(300)
}
await page.screenshot({ path: file })
await browser.close()
