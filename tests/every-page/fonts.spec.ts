import type { Page } from '@playwright/test'
import { expect, open, test } from '../journey'
import type { Phone } from '../phone'
import { groups, pagesOf } from './pages'

/**
 * Phones enlarge every letter, browsers the unit rem. `FONT=rem` tries the second way, `LANG_OF_APP=ky` another
 * language.
 */
const { FONT = 'letters', LANG_OF_APP } = process.env
const enlarged = FONT === 'rem' ? 'font-size: 32px !important' : 'text-size-adjust: 200% !important'

/** Everything that can't be read or tapped, as one line each. */
const look = (page: Page) =>
  page.evaluate(() => {
    const found = new Set<string>()
    const above = ({ assignedSlot, parentElement, parentNode }: Element): Element | null =>
      assignedSlot ?? parentElement ?? (parentNode instanceof ShadowRoot ? parentNode.host : null)
    const nameOf = (element: Element | null) => {
      const names: string[] = []
      for (let one = element; one && names.length < 3; one = one.parentElement)
        names.unshift(one.classList[0] ?? one.tagName.toLowerCase())
      return names.join(' ')
    }
    const isHidden = (element: Element) =>
      !element.checkVisibility({ checkOpacity: true, checkVisibilityCSS: true }) ||
      element.closest(
        '[inert], [aria-hidden=true], .pswp, .qv-sr-only, ion-refresher, script, style',
      )

    /** Where an element's surroundings cut a rectangle: "hidden" on purpose, or by their name. */
    const cutOf = (element: Element, { left, right, top, bottom }: DOMRect) => {
      let [checksX, checksY, isFree] = [true, true, false]
      const slack = (bottom - top) * 0.2
      for (let one: Element | null = element; one; one = above(one)) {
        const style = getComputedStyle(one)
        // What is absolute leaves its static surroundings.
        if (isFree && style.position === 'static' && style.transform === 'none') continue
        isFree = /absolute|fixed/.test(style.position)
        const box = one.getBoundingClientRect()
        const isOutX = left < box.left - 2 || right > box.right + 2
        const isOutY = top < box.top - slack || bottom > box.bottom + slack
        const isGone = top > box.bottom - slack || bottom < box.top + slack
        // Texts with "…" or "Show more", folded sections, and what is swiped.
        const isMeant = style.webkitLineClamp !== 'none' || style.maskImage !== 'none' || isGone
        if (one.matches('.qv-slides')) checksX = false
        if (checksY && isOutY && /hidden|clip/.test(style.overflowY))
          return isMeant ? 'hidden' : nameOf(one)
        if (checksX && isOutX && /hidden|clip/.test(style.overflowX))
          return style.textOverflow === 'ellipsis' ? 'hidden' : nameOf(one)
        if (/auto|scroll/.test(style.overflowX)) checksX = false
        if (/auto|scroll/.test(style.overflowY)) checksY = false
      }
      const isOut =
        (checksX && (left < -2 || right > innerWidth + 2)) ||
        (checksY && (top < -slack || bottom > innerHeight + slack))
      return isOut ? 'the screen' : undefined
    }

    const walk = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    const range = document.createRange()
    const lines: { rect: DOMRect; text: string; parent: Element; area: Element | null }[] = []
    while (walk.nextNode()) {
      const node = walk.currentNode as Text
      const parent = node.parentElement!
      const text = node.data.trim().slice(0, 40)
      if (!text || isHidden(parent)) continue
      range.selectNodeContents(node)
      let area: Element | null = parent
      while (
        area &&
        !/auto|scroll/.test(getComputedStyle(area).overflowY) &&
        !/fixed|sticky|absolute/.test(getComputedStyle(area).position)
      )
        area = above(area)
      for (const rect of range.getClientRects()) {
        if (rect.width < 2) continue
        const cut = cutOf(parent, rect)
        if (!cut) lines.push({ rect, text, parent, area })
        else if (cut !== 'hidden') found.add(`"${text}" (${nameOf(parent)}) is cut off by ${cut}`)
      }
      if (/[@/]/.test(node.data)) continue
      // Words that would fit into a line.
      for (const { 0: word, index } of node.data.matchAll(/[\p{L}\d]{4,}/gu)) {
        range.setStart(node, index)
        range.setEnd(node, index + word.length)
        const parts = [...range.getClientRects()].filter(({ width }) => width > 0)
        const rows = new Set(parts.map(({ top }) => Math.round(top / 8))).size
        const width = parts.reduce((sum, part) => sum + part.width, 0)
        if (rows > 2 || (rows > 1 && width < innerWidth * 0.75))
          found.add(`"${word}" (${nameOf(parent)}) is broken into ${rows} lines`)
      }
    }
    for (const [i, one] of lines.entries())
      for (const other of lines.slice(i + 1)) {
        if (one.parent === other.parent || one.area !== other.area) continue
        const [a, b] = [one.rect, other.rect]
        const width = Math.min(a.right, b.right) - Math.max(a.left, b.left)
        const height = Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top)
        if (width > 4 && height > Math.min(a.height, b.height) * 0.4)
          found.add(
            `"${one.text}" (${nameOf(one.parent)}) lies upon "${other.text}" (${nameOf(other.parent)})`,
          )
      }

    for (const button of document.querySelectorAll<HTMLElement>(
      'button, a, input, textarea, [role=button], [role=switch], [role=slider], [contenteditable=true]',
    )) {
      if (isHidden(button) || getComputedStyle(button).pointerEvents === 'none') continue
      button.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
      const [box] = button.getClientRects()
      if (!box || box.width < 2 || cutOf(button, box) === 'hidden') continue
      const x = (Math.max(0, box.left) + Math.min(innerWidth, box.right)) / 2
      const y = (Math.max(0, box.top) + Math.min(innerHeight, box.bottom)) / 2
      const hit = document.elementFromPoint(x, y)
      const name = `"${(button.ariaLabel ?? button.textContent ?? '').trim().slice(0, 40)}" (${nameOf(button)})`
      if (!hit) found.add(`${name} is out of the screen`)
      else if (
        !button.contains(hit) &&
        !hit.contains(button) &&
        !hit.closest('label')?.contains(button) &&
        // An open choice or tooltip.
        (!hit.closest('[popover], .qv-toasts, .qvu-fab') || button.closest('[popover]'))
      )
        found.add(`${name} is covered by ${nameOf(hit)}`)
      if (box.width < innerWidth && (box.left < -2 || box.right > innerWidth + 2))
        found.add(`${name} lies partly outside`)
    }
    return [...found]
  })

/** Buttons and fields that can be used now, one of each kind. */
const kindsOf = (page: Page, selector: string) =>
  page.evaluate((selector) => {
    for (const old of document.querySelectorAll('[data-kind]')) old.removeAttribute('data-kind')
    const kinds = new Set<string>()
    for (const element of document.querySelectorAll<HTMLButtonElement>(selector)) {
      const isUsable = element.checkVisibility({ checkVisibilityCSS: true }) && !element.disabled
      if (!isUsable || element.closest('[inert], ion-menu')) continue
      const name =
        element.ariaLabel ?? element.getAttribute('placeholder') ?? element.textContent ?? ''
      // Rows, tabs and tags are of one kind.
      const isOneOfMany = element.closest('li, [role=tablist], .qv-tag, .qv-calendar, .emoji-panel')
      const kind = `${element.classList[0] ?? element.tagName} ${isOneOfMany ? '' : name.replaceAll(/\d+/g, '').split(/[:«]/)[0]!.trim().slice(0, 30)}`
      if (!kinds.has(kind)) element.dataset.kind = kind
      kinds.add(kind)
    }
    return [...kinds]
  }, selector)

/** Taps the first element of a kind; returns whether it was there. */
async function tap(page: Page, selector: string, kind: string) {
  await kindsOf(page, selector)
  const place = await page.evaluate((kind) => {
    const element = document.querySelector(`[data-kind="${CSS.escape(kind)}"]`)
    element?.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
    const box = element?.getBoundingClientRect()
    return box && ([box.left + box.width / 2, box.top + Math.min(box.height / 2, 30)] as const)
  }, kind)
  if (place) await page.touchscreen.tap(...place)
  await page.waitForTimeout(800)
  return Boolean(place)
}

const fields =
  'input:not([readonly], [type=checkbox], [type=radio], [type=file], [type=range]), textarea, [contenteditable=true]'

/** Writes into a field above the keyboard; returns what can't be seen or reached then. */
async function write(page: Page, phone: Phone, kind: string) {
  if (!(await tap(page, fields, kind))) return []
  // The first tap may have closed a choice.
  if (!(await page.evaluate((fields) => document.activeElement!.matches(fields), fields)))
    await tap(page, fields, kind)
  const found: string[] = []
  await phone.keyboard(280)
  await page.waitForTimeout(400)
  const see = (isEnd: boolean) =>
    page.evaluate((isEnd) => {
      const field = document.activeElement as HTMLInputElement
      if (!field.matches('input, textarea, [contenteditable=true]')) return 'has no focus'
      const box = field.getBoundingClientRect()
      const caret =
        isEnd && field.isContentEditable && getSelection()!.getRangeAt(0).getClientRects()[0]
      const line =
        caret ||
        (isEnd
          ? { top: box.bottom - 44, bottom: box.bottom }
          : { top: box.top, bottom: Math.min(box.bottom, box.top + 44) })
      const y = (line.top + line.bottom) / 2
      const hit = document.elementFromPoint(box.left + 24, y)
      if (!hit || !field.contains(hit))
        return `is covered by ${hit?.className || hit?.tagName || 'the keyboard'}`
      const label = field.labels?.[0]?.getBoundingClientRect()
      if (!isEnd && label && label.height + 60 < innerHeight / 2 && label.top < 0)
        return 'has its label out of view'
    }, isEnd)
  const first = await see(false)
  if (first) found.push(`field "${kind}" ${first}`)
  if (first !== 'has no focus') {
    await page.keyboard.press('Control+End')
    await page.keyboard.type('Слово за слово, и вот уже целый абзац. '.repeat(6))
    await page.waitForTimeout(300)
    const last = await see(true)
    if (last) found.push(`the end of "${kind}" ${last}`)
    for (const fault of await look(page)) found.push(`writing in "${kind}": ${fault}`)
  }
  await phone.keyboard(0)
  return found
}

async function enlargeFont(page: Page) {
  await page.setViewportSize({ width: 360, height: 640 })
  await page.addInitScript((rule) => {
    new MutationObserver((_, observer) => {
      if (!document.head) return
      observer.disconnect()
      const style = document.createElement('style')
      style.textContent = `html { ${rule} }`
      document.documentElement.append(style)
    }).observe(document, { childList: true, subtree: true })
  }, enlarged)
}
const setLanguage = (page: Page) =>
  page.addInitScript((lang) => lang && localStorage.setItem('locale', lang), LANG_OF_APP)

/** Enlarges the font and signs in. */
async function start(page: Page, signIn: () => Promise<void>) {
  await enlargeFont(page)
  await open(page, signIn, '/')
  await setLanguage(page)
}

async function visit(page: Page, address: string) {
  await page.goto(address)
  await page.waitForLoadState('networkidle')
  await page.waitForTimeout(500)
}

/** `SHOTS=folder` keeps pictures of all that was open. */
async function picture(page: Page, ...path: string[]) {
  const { SHOTS } = process.env
  if (SHOTS)
    await page.screenshot({ path: `${SHOTS}/${path.join(' › ').replaceAll('/', '_')}.png` })
}

const buttons = 'button, [role=button], [role=switch]'

test.describe.configure({ mode: 'parallel' })
for (let group = 0; group < groups; group++) {
  test(`large fonts fit every page, ${group}`, async ({ page, signIn }) => {
    test.setTimeout(1_500_000)
    const found: string[] = []
    await start(page, signIn)
    for (const address of pagesOf(group)) {
      await visit(page, address)
      // Lists load more at their end.
      await look(page)
      await page.waitForTimeout(500)
      for (const fault of await look(page)) found.push(`${address}: ${fault}`)
    }
    expect(found.join('\n')).toBe('')
  })
}

test('large fonts fit the pages before the sign-in', async ({ page, phone }) => {
  test.setTimeout(600_000)
  const found = new Set<string>()
  await enlargeFont(page)
  await setLanguage(page)
  for (const address of '/login /platform /password-recovery-options /password-recovery /support /joinquorvane'.split(
    ' ',
  )) {
    await visit(page, address)
    for (const fault of await look(page)) found.add(`${address}: ${fault}`)
    for (const kind of await kindsOf(page, fields)) {
      await visit(page, address)
      for (const fault of await write(page, phone, kind)) found.add(`${address}: ${fault}`)
    }
    await picture(page, address)
  }
  expect([...found].join('\n')).toBe('')
})

/** Whether a window, a menu or a choice is open. */
const isCovered = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll('[role$=dialog], [popover], ion-menu.show-menu')].some(
      (element) => element.checkVisibility() && !element.matches('[popover]:not(:popover-open)'),
    ),
  )

// Few journeys: what one has tried on a page, it needn't try on the next.
for (const half of [0, 1])
  test(`large fonts fit every window and field, ${half}`, async ({ page, signIn, phone }) => {
    test.setTimeout(7_200_000)
    const found = new Map<string, string>()
    const known = new Set<string>()
    const fresh = (kinds: string[], where = '') =>
      kinds.filter((kind) => !known.has(where + kind) && known.add(where + kind))
    await start(page, signIn)
    for (const address of Array.from({ length: groups / 2 }, (_, i) =>
      pagesOf(2 * i + half),
    ).flat()) {
      await visit(page, address)
      const here = page.url()
      const add = (path: string[], faults: string[]) => {
        const where = [address, ...path].join(' › ')
        for (const fault of faults) {
          if (!found.has(fault)) console.log(`${where}: ${fault}`)
          found.set(fault, `${where}: ${fault}`)
        }
      }
      /** Closes what is open, then taps one button after the other. */
      const go = async (...path: string[]) => {
        for (let i = 0; i < 3 && (await isCovered(page)); i++) {
          await phone.pressBack()
          await page.waitForTimeout(400)
        }
        if (page.url() !== here || (await isCovered(page))) await visit(page, address)
        for (const kind of path) if (!(await tap(page, buttons, kind))) return false
        return page.url() === here
      }
      const writeInAll = async (...path: string[]) => {
        for (const kind of fresh(await kindsOf(page, fields), path.join()))
          if (await go(...path)) add(path, await write(page, phone, kind))
      }
      add([], await look(page))
      const outside = fresh(await kindsOf(page, buttons))
      await writeInAll()
      for (const first of outside) {
        if (!(await go(first))) continue
        await picture(page, address, first)
        add([first], await look(page))
        if (!(await isCovered(page))) continue
        const inside = fresh(await kindsOf(page, buttons), first).slice(0, 8)
        await writeInAll(first)
        for (const second of inside) {
          if (!(await go(first, second))) continue
          await picture(page, address, first, second)
          add([first, second], await look(page))
          if (await isCovered(page)) await writeInAll(first, second)
        }
      }
    }
    expect([...found.values()].join('\n')).toBe('')
  })
