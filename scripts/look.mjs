import { parseArgs } from 'node:util'
import { chromium } from '@playwright/test'
import { findBrowser } from './install.mjs'
import { phone, signIn } from './sign-in.mjs'

/**
 * Takes a screenshot of the app that `npm start` runs:
 *   node scripts/look.mjs /settings settings.png --lang ky --wide --full --do "click:Открыть"
 * Takes several pages, too: /settings a.png /saved b.png. The steps of `--do` are for the last one.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    lang: { type: 'string' },
    /** Sign-in, as login:password; "nobody" stays signed out. */
    as: { type: 'string', default: 'sokolova:Bereg2024' },
    wide: { type: 'boolean' },
    /** The whole page instead of one screen. */
    full: { type: 'boolean' },
    /** Steps before the screenshot: click:<text>, press:<button>, fill:<label>=<text>, wait:<ms>, scroll:<px>. */
    do: { type: 'string', multiple: true, default: [] },
    app: { type: 'string', default: 'http://localhost:8100' },
  },
})
if (positionals.length === 0) positionals.push('/')
if (positionals.length % 2 === 1) positionals.push('page.png')

const browser = await chromium.launch({
  executablePath: findBrowser(),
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
    console.error(`${message.type()}:`, message.text(), message.location().url)
})

if (values.as !== 'nobody') await signIn(page, values.as)
if (values.lang && values.as === 'nobody') await page.goto(positionals[0])
if (values.lang) await page.evaluate((lang) => localStorage.setItem('locale', lang), values.lang)
for (let at = 0; at < positionals.length; at += 2) {
  if (at > 0) await take(positionals[at - 1])
  await page.goto(positionals[at])
  await page.waitForLoadState('networkidle')
  await page.waitForTimeout(400)
}

for (const step of values.do) {
  const [kind, rest] = [step.slice(0, step.indexOf(':')), step.slice(step.indexOf(':') + 1)]
  if (kind === 'click') await page.getByText(rest, { exact: true }).first().click()
  if (kind === 'press') await page.getByRole('button', { name: rest }).first().click()
  if (kind === 'fill') await page.getByLabel(rest.split('=')[0]).fill(rest.split('=')[1])
  if (kind === 'wait') await page.waitForTimeout(Number(rest))
  if (kind === 'scroll') await page.mouse.wheel(0, Number(rest))
  await page.waitForTimeout(400)
}

await take(positionals.at(-1))
await browser.close()

async function take(file) {
  const before = page.viewportSize()
  if (values.full) {
    const height = await page.evaluate(async () => {
      const area = await document.querySelector('.qv-page ion-content')?.getScrollElement()
      return area ? area.scrollHeight + 130 : document.body.scrollHeight
    })
    await page.setViewportSize({ ...before, height: Math.min(height, 6000) })
    await page.waitForTimeout(300)
  }
  await page.screenshot({ path: file })
  await page.setViewportSize(before)
}
