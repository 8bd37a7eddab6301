import { parseArgs } from 'node:util'
import { chromium } from '@playwright/test'
import { enlarge } from './large-company.mjs'
import { findBrowser } from './install.mjs'
import { phone, signIn } from './sign-in.mjs'

/**
 * Counts the frames that a slow phone misses while a page scrolls and changes tabs:
 *   node scripts/frames.mjs /lessons --app http://localhost:8300
 * `--large 50` makes every list 50 times as long. Measure a release build only.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    app: { type: 'string', default: 'http://localhost:8300' },
    as: { type: 'string', default: 'sokolova:Bereg2024' },
    /** Slows the processor so many times. */
    slower: { type: 'string', default: '4' },
    taps: { type: 'string', default: '20' },
    large: { type: 'string', default: '1' },
  },
})

const browser = await chromium.launch({
  executablePath: findBrowser(),
})
const context = await browser.newContext({ baseURL: values.app, locale: 'ru-RU', ...phone })
const page = await context.newPage()
await signIn(page, values.as)
await enlarge(page, Number(values.large))
await page.goto(positionals[0] ?? '/')
await page.waitForLoadState('networkidle')
const tablists = await page.getByRole('tablist').count()

const slow = await context.newCDPSession(page)
await slow.send('Emulation.setCPUThrottlingRate', { rate: Number(values.slower) })
await page.evaluate(() => {
  window.frames = []
  const count = (time) => {
    window.frames.push(time)
    requestAnimationFrame(count)
  }
  requestAnimationFrame(count)
})

async function measure(name, run) {
  await page.waitForTimeout(1000)
  await page.evaluate(() => window.frames.splice(0))
  await run()
  const times = await page.evaluate(() => window.frames)
  const gaps = times.slice(1).map((time, i) => time - times[i])
  const late = gaps.filter((gap) => gap > 20)
  const perSecond = ((gaps.length / (times.at(-1) - times[0])) * 1000).toFixed(1)
  console.log(
    `${name}: ${perSecond} frames a second, ${late.length} late of ${gaps.length}`,
    late.length ? `(longest ${Math.max(...late).toFixed()} ms)` : '',
  )
}

async function scroll() {
  for (const yDistance of [-1500, 1500])
    await slow.send('Input.synthesizeScrollGesture', { x: 195, y: 500, yDistance, speed: 1200 })
}
// Loads all pictures first: the mock portal's are SVGs, which take longer to draw than photos.
await scroll()
await measure('Scrolling', scroll)
for (let list = 0; list < tablists; list++) {
  const tabs = page.getByRole('tablist').nth(list).getByRole('tab')
  const name = `Tabs ${list + 1} (${await tabs.first().locator('.title').innerText()} …)`
  const count = await tabs.count()
  await tabs.first().evaluate((tab) => tab.scrollIntoView({ block: 'center' }))
  await measure(name, async () => {
    for (let tap = 1; tap <= Number(values.taps); tap++) {
      await tabs.nth(tap % count).dispatchEvent('click')
      await page.waitForTimeout(700)
    }
  })
}
// Requests may still be open.
await page.unrouteAll({ behavior: 'ignoreErrors' })
await browser.close()
