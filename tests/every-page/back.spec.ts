import type { Locator, Page } from '@playwright/test'
import { expect, open, test } from '../journey'
import { groups, pagesOf, person } from './pages'

/** What the user sees of a page: texts with their places, open sections, chosen tabs, fields. */
const seen = (page: Page) =>
  page.evaluate(() => {
    const texts: [string, number][] = []
    const walk = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (walk.nextNode()) {
      const text = walk.currentNode.textContent!.trim()
      if (!text || walk.currentNode.parentElement?.closest('script, style, ion-menu')) continue
      const range = document.createRange()
      range.selectNodeContents(walk.currentNode)
      const { top, left, width } = range.getBoundingClientRect()
      if (width && top > 60 && top < innerHeight && left >= 0 && left < innerWidth)
        texts.push([text.slice(0, 40), Math.round(top)])
    }
    const visible = (selector: string) =>
      [...document.querySelectorAll<HTMLElement>(selector)].filter((element) => {
        const { left, width } = element.getBoundingClientRect()
        return width && left >= 0 && left < innerWidth && !element.closest('ion-menu')
      })
    const names = (selector: string) =>
      visible(selector).map(({ ariaLabel, textContent }) =>
        (ariaLabel ?? textContent ?? '').trim().slice(0, 30),
      )
    return {
      texts,
      open: names('[aria-expanded=true], details[open] > summary').join(' | '),
      chosen: names('[role=tab][aria-selected=true]').join(' | '),
      typed: visible('input, textarea')
        .map((field) => (field as HTMLInputElement).value)
        .join(' | '),
    }
  })

/** Buttons and links in the middle of the screen, one of each kind. */
const targets = (page: Page) =>
  page.evaluate(() => {
    const kinds = new Map<string, [number, number, string]>()
    for (const element of document.querySelectorAll<HTMLElement>(
      'ion-content a, ion-content button',
    )) {
      const { top, left, width, height } = element.getBoundingClientRect()
      const [x, y] = [left + width / 2, top + Math.min(height / 2, 24)]
      if (!width || y < 130 || y > innerHeight - 110 || x < 4 || x > innerWidth - 4) continue
      if (element.matches('[aria-expanded], [role=tab], [aria-pressed], [target=_blank]')) continue
      const hit = document.elementFromPoint(x, y)
      if (!hit || !(element.contains(hit) || hit.contains(element))) continue
      const kind = element.className + (element.getAttribute('href') ?? '').replaceAll(/\d+/g, '')
      if (!kinds.has(kind))
        kinds.set(kind, [
          x,
          y,
          (element.ariaLabel ?? element.textContent ?? '').trim().slice(0, 40),
        ])
    }
    return [...kinds.values()].slice(0, 6)
  })

/** Chooses another tab and opens some sections. */
async function unfold(page: Page) {
  const tap = async (target: Locator) => {
    await target.click({ timeout: 2000 }).catch(() => {})
    await page.waitForTimeout(450)
  }
  const tabs = page.getByRole('tab').filter({ visible: true })
  if ((await tabs.count()) > 1) await tap(tabs.nth(1))
  const folded = page
    .locator('ion-content button[aria-expanded=false]:not([aria-haspopup]), ion-content summary')
    .filter({ visible: true })
  for (let count = Math.min(3, await folded.count()); count > 0; count--) await tap(folded.first())
  return true
}

/** Searches for a word of the first row. Returns whether the page has a search. */
async function search(page: Page) {
  const field = page.locator('ion-content [inputmode=search]').filter({ visible: true }).first()
  const row = page.locator('ion-content :is(article, li)').filter({ visible: true }).first()
  if (!(await field.count()) || !(await row.count())) return false
  await field.fill(/[а-яё]{4,}/i.exec(await row.innerText())?.[0] ?? '')
  await page.waitForTimeout(3000)
  return true
}

/** How the pages are left. Portals with short pages have more of them, so a long list ends far below. */
const ways = {
  'on a phone': { isFar: false, options: {} },
  'on a tablet': { isFar: false, options: { viewport: { width: 1024, height: 768 } } },
  'far down a long list': { isFar: true, options: { lists: ['short' as const] } },
}

for (const [way, { isFar, options }] of Object.entries(ways))
  test.describe(way, () => {
    test.use(options)
    test.describe.configure({ mode: 'parallel' })
    for (let group = 0; group < groups; group++)
      test(`"back" shows a page as it was left, ${group}`, async ({ page, signIn, phone }) => {
        test.setTimeout(3_600_000)
        const found: string[] = []
        await open(page, () => signIn(person), '/')
        const scroll = async () => {
          const { width, height } = page.viewportSize()!
          await page.mouse.move(width / 2, height / 2)
          for (let step = 0; step < (isFar ? 5 : 1); step++) {
            await page.mouse.wheel(0, isFar ? 900 : 260)
            await page.waitForTimeout(isFar ? 700 : 500)
          }
        }
        for (const address of pagesOf(group))
          for (const change of isFar ? [undefined] : [undefined, unfold, search]) {
            await page.goto(address)
            await page.waitForTimeout(1200)
            if (change && !(await change(page))) continue
            await scroll()
            const here = page.url()
            for (const [x, y, name] of await targets(page)) {
              const before = await seen(page)
              await page.touchscreen.tap(x, y)
              await page.waitForTimeout(900)
              const there = page.url()
              if (there === here) {
                // It has opened a window or changed the page.
                if (change) break
                await page.goto(here)
                await page.waitForTimeout(1200)
                await scroll()
                continue
              }
              // The first "back" may close a window, such as the comments.
              const isAway = () => new URL(page.url()).pathname !== new URL(here).pathname
              for (let tries = 0; tries === 0 || (tries === 1 && isAway()); tries++) {
                if (change) await phone.pressBack()
                else await page.goBack()
                await page.waitForTimeout(1500)
              }
              const differences = async () => {
                const after = await seen(page)
                const changed = (['open', 'chosen', 'typed'] as const)
                  .filter((part) => before[part] !== after[part])
                  .map((part) => `${part} was "${before[part]}", is "${after[part]}"`)
                const same = before.texts.filter(([text, top]) =>
                  after.texts.some(
                    ([other, place]) => text === other && Math.abs(place - top) < 30,
                  ),
                )
                if (same.length < before.texts.length * 0.75)
                  changed.push(`${same.length} of ${before.texts.length} texts at their place`)
                return changed
              }
              // A busy machine may only be late.
              if ((await differences()).length) await page.waitForTimeout(3000)
              for (const difference of await differences())
                found.push(`${address}, "${name}" → ${new URL(there).pathname}: ${difference}`)
              if (page.url() !== here) break
            }
          }
        expect(found.join('\n')).toBe('')
      })
  })
