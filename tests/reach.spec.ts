import type { CDPSession, Locator, Page } from '@playwright/test'
import { choose, expect, open, test } from './journey'

/** Contrast of text to its background. Readable text needs 4.5. */
function contrast(element: Locator, ground?: string): Promise<number> {
  return element.evaluate((words, ground) => {
    const context = document.createElement('canvas').getContext('2d')!
    const light = (color: string) => {
      context.fillStyle = color
      context.fillRect(0, 0, 1, 1)
      const [red = 0, green = 0, blue = 0] = [...context.getImageData(0, 0, 1, 1).data].map(
        (channel) => (channel / 255) ** 2.2,
      )
      return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05
    }
    const { color, backgroundColor } = getComputedStyle(words)
    const [dark = 0, bright = 0] = [light(color), light(ground ?? backgroundColor)].sort(
      (one, other) => one - other,
    )
    return bright / dark
  }, ground)
}

test('a yellow brand colour leaves the sign-in page readable', async ({ page, portal }) => {
  Object.assign(portal.world.settings.colors, { blue: '#ffdd00', auth_button: '#ffdd00' })
  await page.goto('/login')
  await page.getByLabel('Почта или логин').fill('sokolova')
  await page.getByLabel('Пароль', { exact: true }).fill('Bereg2024')
  await page.getByRole('checkbox').check()
  const button = page.getByRole('button', { name: 'Войти', exact: true })
  await expect(button).toBeEnabled()
  await expect.poll(() => contrast(button)).toBeGreaterThan(4.5)
  expect(await contrast(page.getByText('Забыли пароль?'), 'white')).toBeGreaterThan(4.5)
})

const brands = {
  blue: '#4860f4',
  cyan: '#00e5ff',
  green: '#1ccf84',
  yellow: '#ffe600',
  red: '#e30613',
  pink: '#ffd9e0',
  'pale blue': '#c8e1eb',
  'dark blue': '#101040',
  brown: '#3a1f10',
  black: '#000000',
  grey: '#808080',
  silver: '#c0c0c0',
  white: '#ffffff',
}

test('text and controls have enough contrast with every brand colour', async ({ page }) => {
  await page.goto('/login')
  await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<i class="qv-accent">'))
  const part = page.locator('i.qv-accent')
  const weak: string[] = []
  for (const [name, brand] of Object.entries(brands)) {
    for (const [words, ground, least] of [
      ['on-primary', 'primary', 4.5],
      ['primary-500', 'white', 4.5],
      ['primary-600', 'gray-100', 4.5],
      // A pale button; the text of a disabled one has 4.2.
      ['primary-700', 'primary-100', 6.5],
      // A selected day. Yellow has little contrast but a clear colour.
      ['primary', 'white', 1.2],
    ] as const) {
      await part.evaluate(
        (part, style) => part.setAttribute('style', style),
        `--qv-brand: ${brand}; color: var(--qv-color-${words}); background: var(--qv-color-${ground})`,
      )
      const reached = await contrast(part)
      if (reached < least) weak.push(`${name}: ${words} on ${ground} ${reached.toFixed(2)}`)
    }
  }
  expect(weak).toEqual([])
})

async function menuPages(page: Page): Promise<Set<string>> {
  await page.getByRole('button', { name: 'Меню' }).click()
  const entries = page.getByRole('navigation').getByRole('link')
  await expect(entries.getByText('Каталог призов')).toBeVisible()
  const addresses = await entries.evaluateAll((links) =>
    links.map((link) => link.getAttribute('href')!),
  )
  return new Set(addresses)
}

test.describe('with a portal that leaves out the names of deleted people', () => {
  test.use({ lists: ['deleted-people'] })

  // In four tests, which run side by side.
  for (const quarter of [0, 1, 2, 3]) {
    test(`every page of the menu works with a screen reader, ${quarter + 1} of 4`, async ({
      page,
      signIn,
    }) => {
      await open(page, signIn, '/')
      const devtools = await page.context().newCDPSession(page)
      const addresses = [...(await menuPages(page))].filter((_, i) => i % 4 === quarter)
      for (const address of addresses) {
        await page.goto(address)
        await expect(page.getByRole('heading', { level: 1 })).toBeVisible()
        await page.waitForLoadState('networkidle')
        await expect.poll(() => nameless(devtools), address).toEqual([])
      }
    })
  }
})

test('every page of the menu is readable with doubled font size', async ({
  page,
  signIn,
  portal,
}) => {
  test.slow()
  // The longest names need more than a line.
  for (const person of portal.world.people) person.lastName = 'Христорождественская'
  await open(page, signIn, '/')
  for (const address of await menuPages(page)) {
    await page.goto(address)
    await expect(page.getByRole('heading', { level: 1 })).toBeVisible()
    await page.waitForLoadState('networkidle')
    for (const setting of ['text-size-adjust: 200% !important', 'font-size: 32px']) {
      // Some browsers don't know the first setting.
      const isKnown = await page.evaluate((setting) => {
        const { style } = document.documentElement
        style.cssText = setting
        return style.length > 0
      }, setting)
      if (isKnown) await expect.poll(() => page.evaluate(findCutText), address).toEqual([])
    }
  }
})

/** Focusable elements without an accessible name. */
async function nameless(devtools: CDPSession): Promise<string[]> {
  const kinds =
    /^(button|link|textbox|searchbox|combobox|checkbox|radio|switch|slider|tab|option|image|dialog|heading)$/
  const { nodes } = await devtools.send('Accessibility.getFullAXTree')
  return nodes
    .filter(({ ignored, name }) => !ignored && !String(name?.value ?? '').trim())
    .map(({ role }) => String(role?.value))
    .filter((role) => kinds.test(role))
}

/**
 * Finds text beyond the edge of the screen, cut titles, and words that are broken although they would fit into a
 * line.
 */
function findCutText(): string[] {
  // Swiped lists have edges of their own.
  const lists = '.qv-swipe > *'
  const edgeOf = (element: Element) =>
    element.closest(lists)?.getBoundingClientRect().right ?? innerWidth
  const scrolls = (element: Element | null): boolean =>
    element !== null &&
    !element.matches(lists) &&
    (/auto|scroll/.test(getComputedStyle(element).overflowX) || scrolls(element.parentElement))
  const range = document.createRange()
  // WebKit also returns an empty rectangle at the end of the previous line.
  const parts = () => [...range.getClientRects()].filter(({ width }) => width > 0)
  const isOnOneLine = () => parts().every(({ top }, _, [first]) => top <= first!.bottom - 5)
  const isBroken = (element: HTMLElement) => {
    const card = element.closest('.qv-panel')
    const room = card ? card.getBoundingClientRect().width - 34 : 0
    return [...element.childNodes].some(
      (node) =>
        node instanceof Text &&
        [...node.data.matchAll(/\p{L}+/gu)].some(({ 0: word, index }) => {
          range.setStart(node, index)
          range.setEnd(node, index + word.length)
          const width = parts().reduce((sum, part) => sum + part.width, 0)
          if (isOnOneLine() || width > room) return false
          // Without `overflow-wrap` only hyphenation breaks words.
          element.style.overflowWrap = 'normal'
          const fits = isOnOneLine()
          element.style.overflowWrap = ''
          return fits
        }),
    )
  }
  return [...document.querySelectorAll<HTMLElement>('.qv-page *')]
    .filter((element) => {
      const hasWords = [...element.childNodes].some(
        (node) => node instanceof Text && node.data.trim() !== '',
      )
      const isCut =
        element.matches('h1, [role=tab] *') && element.scrollWidth > element.clientWidth + 1
      const isOut = element.getBoundingClientRect().right > edgeOf(element) + 1 && !scrolls(element)
      // Text for screen readers only is one pixel wide.
      return hasWords && element.clientWidth !== 1 && (isCut || isOut || isBroken(element))
    })
    .map(({ innerText }) => innerText)
}

test('doubled font size fits a small phone, and a new page focuses its title', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize({ width: 320, height: 568 })
  const enlarge = () => page.addStyleTag({ content: 'html { text-size-adjust: 200% !important }' })
  await page.goto('/')
  await enlarge()
  const field = await page.getByLabel('Почта или логин').boundingBox()
  expect(field!.x + field!.width).toBeLessThanOrEqual(320)

  await signIn()
  await choose(page, 'Уроки')
  await expect(page.getByRole('heading', { name: 'Уроки', level: 1 })).toBeFocused()

  for (const [address, button] of [
    ['/community/1', 'Описание'],
    ['/profile/me', '23 Подписчика'],
    ['/event/16', 'Присоединиться'],
  ] as const) {
    await page.goto(address)
    await enlarge()
    await expect(page.getByRole('button', { name: button })).toBeVisible()
    const ends = () =>
      page
        .locator('.qv-page :is(button, .qv-panel)')
        .evaluateAll((all) => Math.max(...all.map((one) => one.getBoundingClientRect().right)))
    await expect.poll(ends).toBeLessThanOrEqual(320)
  }

  await page.goto('/pulse')
  await enlarge()
  await page.getByRole('button', { name: 'Действия с постом' }).first().click()
  const height = async (name: string) =>
    (await page.getByRole('button', { name, exact: true }).boundingBox())!.height
  // The longest word of the menu isn't broken.
  expect(await height('Пожаловаться')).toBe(await height('Открепить'))
})

test('the keyboard focus stays in place', async ({ page, signIn }) => {
  const title = (name: string) => page.getByRole('heading', { name, level: 1 })
  await page.goto('/')
  await signIn()
  await expect(title('Главная')).toBeFocused()

  await page.goto('/library/folder/12')
  await page
    .getByRole('button', { name: /Инструкция по пожарной безопасности/ })
    .first()
    .press('Enter')
  await expect(title('Инструкция по пожарной безопасности')).toBeFocused()

  await page.goto('/search')
  const field = page.getByRole('textbox', { name: 'Что будем искать?' })
  await field.fill('лампа')
  await page.getByRole('button', { name: 'Очистить' }).press('Enter')
  await expect(field).toBeFocused()
  await page.getByRole('main').getByRole('button', { name: 'сервис' }).press('Enter')
  await expect(page.getByRole('main').locator(':focus')).toBeAttached()

  await page.goto('/quests')
  const menu = page.getByRole('button', { name: 'Меню' })
  await menu.press('Enter')
  await expect(page.getByRole('navigation')).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(menu).toBeFocused()

  const lock = page.getByRole('button', { name: 'Квест пока закрыт' }).first()
  await lock.press('Enter')
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Путь наставника' })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(lock).toBeFocused()

  await page.goto('/plans/my_goals')
  await page.locator('[aria-description="Приоритет: Высокий"]').first().focus()
  await expect(page.getByText('Приоритет: Высокий')).toBeVisible()

  // The browser refuses the clipboard, as some web views do.
  await page.goto('/pulse')
  const actions = page.getByRole('button', { name: 'Действия с постом' }).first()
  await actions.press('Enter')
  await page.getByRole('button', { name: 'Скопировать ссылку' }).press('Enter')
  await expect(actions).toBeFocused()
  // A window that the menu opens.
  await actions.press('Enter')
  await page.getByRole('button', { name: 'Пожаловаться' }).press('Enter')
  await expect(page.getByRole('alertdialog')).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(actions).toBeFocused()
  // A deletion that is undone.
  const own = page.getByRole('listitem').filter({ hasText: 'Чек-лист открытия' }).first()
  await own.getByRole('button', { name: 'Действия с постом' }).press('Enter')
  await page.getByRole('button', { name: 'Удалить' }).press('Enter')
  await page.getByRole('button', { name: 'Отменить' }).press('Enter')
  await expect(own).toBeFocused()

  await page.goto('/')
  await page.getByRole('button', { name: /^Коннект/ }).press('Enter')
  const chat = page.getByRole('dialog').getByRole('button', { name: /Айгуль Асанова/ })
  await chat.press('Enter')
  await page.getByRole('button', { name: 'К списку чатов' }).press('Enter')
  await expect(chat).toBeFocused()

  // The next question.
  await page.goto('/feedback360/evaluating/14/assessment/229/rate')
  await page.getByRole('slider').press('ArrowRight')
  await page.getByRole('button', { name: 'Далее' }).press('Enter')
  await expect(page.getByText('Вопрос 2 из 7')).toBeVisible()
  await page.keyboard.press('Tab')
  await expect(page.getByRole('slider')).toBeFocused()
  // Arrow keys walk through the numbers.
  await page.getByRole('tab', { name: '2' }).focus()
  for (const number of [3, 4]) {
    await page.keyboard.press('ArrowRight')
    await expect(page.getByText(`Вопрос ${number} из 7`)).toBeVisible()
  }
})

test('on a desktop a new page scrolls by keys, and text can be selected', async ({
  page,
  signIn,
}) => {
  await open(page, signIn, '/lesson/lbx2s')
  const words = page.getByText('Покупатель редко приходит')
  const top = async () => (await words.boundingBox())!.y
  await expect(words).toBeVisible()
  const start = await top()
  await page.keyboard.press('PageDown')
  await expect.poll(top).toBeLessThan(0)
  await page.keyboard.press('Shift+Space')
  await expect.poll(top).toBe(start)

  await page.mouse.move(60, start + 10)
  await page.mouse.down()
  await page.mouse.move(200, start + 300, { steps: 10 })
  await expect(page.locator('ion-refresher')).not.toHaveClass(/pulling|ready/)
  await page.mouse.up()
})

/** Pages, buttons to press until they disappear, and the element that gets the focus then. */
for (const [address, names, focusedText] of [
  ['/', ['Закрыть'], 'Главная'],
  ['/notifications', ['Отметить все как прочитанные'], 'Уведомления'],
  ['/catalog/cart', ['Очистить корзину'], 'Корзина'],
  ['/lesson/ldx36', ['Совсем не понравилось'], 'Поделитесь мнением'],
  ['/photoreports/my/department/1/report/130', [/^На доработке/, 'Следующее фото'], 'Фото'],
] as const) {
  test(`the focus stays where "${names.at(-1)}" was, on ${address}`, async ({ page, signIn }) => {
    await open(page, signIn, address)
    // A survey's invitation that arrives late is shown at the next visit of home.
    if (address === '/')
      await expect(async () => {
        await page.reload()
        await expect(page.getByRole('button', { name: names[0] })).toBeVisible({ timeout: 15_000 })
      }).toPass()
    for (const name of names) {
      await page.getByRole('button', { name }).first().press('Enter')
    }
    await expect(page.locator(':focus')).toContainText(focusedText)
  })
}

test('a test can be answered by keyboard and screen reader', async ({ page, signIn, portal }) => {
  await open(page, signIn, '/test/53')
  const press = (name: string | RegExp) => page.getByRole('button', { name }).press('Enter')
  await press('Начать тест')
  await expect(page.getByRole('button', { name: 'Добавить тест в сохранённое' })).toBeVisible()

  await press(/^Переместить: Лён. Место/)
  const places = page.getByRole('dialog', { name: 'Переместить: Лён' })
  await places.getByRole('button', { name: 'Место 1 из 3: Стирка при 60 °C' }).press('Enter')
  const linen = page.getByRole('button', { name: 'Переместить: Лён. Место 1 из 3: Стирка' })
  await expect(linen).toBeFocused()
  await page.keyboard.press('ArrowDown')
  await expect(page.getByRole('button', { name: 'Переместить: Лён. Место 2 из 3' })).toBeFocused()
  await page.keyboard.press('ArrowUp')
  await expect(linen).toBeFocused()
  await press('Следующий вопрос')

  const scale = page.getByRole('slider', { name: /Насколько уверенно/ })
  await expect(scale).toHaveAttribute('aria-valuetext', 'Нет ответа')
  await scale.press('End')
  await page.keyboard.press('ArrowLeft')
  await expect(scale).toHaveAttribute('aria-valuetext', '9')
  await press('Следующий вопрос')
  await expect(page.getByText('Вопрос 3 из 3')).toBeVisible()
  const sent = portal.requests.filter(({ path }) => path === '/api/v1/test/53/pass')
  expect(JSON.parse(String(sent.at(-1)!.body))).toMatchObject({ 2: 9 })
})

test('buttons don’t move while a page loads', async ({ page, signIn, portal }) => {
  const moves: string[] = []
  page.on('console', (message) => {
    if (message.text().startsWith('Moved:')) moves.push(message.text())
  })
  await page.addInitScript(() => {
    const places = new Map<Element, { x: number; y: number; since: number }>()
    function check(now: number) {
      for (const part of document.querySelectorAll(':is(a, button, input):not([inert] *)')) {
        const { x, y, width } = part.getBoundingClientRect()
        const before = places.get(part)
        const distance =
          before && width ? Math.max(Math.abs(x - before.x), Math.abs(y - before.y)) : 0
        // Ignores elements that are new or out of view, as the next card of a carousel.
        const wasInView = before && before.y < innerHeight && before.x < innerWidth - 30
        if (distance > 30 && wasInView && now - before.since > 100)
          console.log('Moved:', location.pathname, part.ariaLabel ?? part.textContent, distance)
        if (width) places.set(part, { x, y, since: before?.since ?? now })
        else places.delete(part)
      }
      requestAnimationFrame(check)
    }
    requestAnimationFrame(check)
  })
  await open(page, signIn, '/settings')
  const cases = [
    ['/team', 'team/filters', page.getByRole('button', { name: 'Фильтры' })],
    ['/team/173', 'team/173', page.getByRole('heading', { name: /сотрудник/ })],
    ['/birthday', 'birthday/tabs', page.getByRole('tab').first()],
    ['/stars', 'stars/nominationList', page.getByRole('tab').first()],
    ['/test/53', 'test/53', page.getByRole('button', { name: 'Начать тест' })],
    ['/blogs/edit', 'blogs/categories', page.getByRole('toolbar')],
    ['/pulse', 'pulse/tags', page.getByRole('dialog').getByText('витрина'), 'Фильтр'],
  ] as const
  for (const [address, call, last, opens] of cases) {
    const answer = portal.delay(`GET /api/v1/${call}`, 1000)
    await page.goto(address)
    if (opens) await page.getByRole('button', { name: opens }).click()
    await expect(last).toBeVisible()
    // Waits until the page is drawn and checked.
    await page.evaluate(() => new Promise((go) => requestAnimationFrame(() => setTimeout(go, 50))))
    answer()
  }
  expect(moves).toEqual([])
})
