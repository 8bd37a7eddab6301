import type { Page } from '@playwright/test'
import { exampleSignIn, signIns } from '../portal/world'
import { choose, expect, finger, loseFiles, open, readTo, test } from './journey'
import { inBrowser } from './phone'

test('a day with the app: sign-in, pages, offline, another language, sign-out, the next user', async ({
  page,
  signIn,
  setOnline,
  portal,
}) => {
  await page.goto('/news')
  await expect(page).toHaveURL('/login')
  await signIn()
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()

  await choose(page, 'Новости')
  await expect(page.getByRole('heading', { name: 'Новости', level: 1 })).toBeVisible()
  // Without the news an error page would show the same text once more.
  await expect(page.getByRole('article').first()).toBeVisible()
  await setOnline(false)
  await expect(page.getByText('Нет соединения с интернетом')).toBeVisible()
  await choose(page, 'Главная')
  await setOnline(true)
  await expect(page.getByText('Нет соединения с интернетом')).toBeHidden()

  await page.goto('/settings')
  await page.getByRole('button', { name: /^Язык/ }).click()
  await page.getByRole('button', { name: 'English' }).click()
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()
  await expect
    .poll(() => portal.requests.at(-1)?.headers.get('locale'), { message: 'asked in English' })
    .toBe('en')
  await page.reload()
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()

  await page.goto('/')
  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: 'Logout' }).click()
  await expect(page).toHaveURL(/\/login/)
  const kept = () => page.evaluate(() => atob(localStorage.getItem('quorvane') ?? ''))
  await expect.poll(kept).not.toContain('sokolova')
  await expect.poll(kept).toContain('localhost:8200')

  await page.getByLabel('Email or login').fill(signIns.employee.login)
  await page.getByLabel('Password', { exact: true }).fill(signIns.employee.password)
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: 'Sign in' }).click()
  await expect(page.getByRole('heading', { name: 'New posts' })).toBeVisible()
})

test('a session ended by the portal opens the sign-in page and leaves no data', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
  // Closes the page, whose requests would end the session before the next start.
  await page.goto('about:blank')
  portal.world.sessions.clear()
  await page.goto('/')
  await expect(page.getByRole('alertdialog')).toHaveCount(1)
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page).toHaveURL(/\/login/)
  const kept = () => page.evaluate(() => atob(localStorage.getItem('quorvane') ?? ''))
  await expect.poll(kept).not.toContain('sokolova')
})

test('a menu entry can be tapped while the menu opens', async ({ page, signIn }) => {
  await page.goto('/')
  await signIn()
  const news = page.locator('ion-menu').getByText('Новости', { exact: true })
  await expect(news).toBeAttached()
  await page.getByRole('button', { name: 'Меню' }).dispatchEvent('click')
  await news.evaluate((entry) => {
    const tap = () =>
      entry.closest('.show-menu') ? (entry as HTMLElement).click() : requestAnimationFrame(tap)
    tap()
  })
  await expect(page).toHaveURL(/\/news/)
  await expect(page.getByRole('navigation')).toBeHidden()
})

/** Opens the side menu and waits in case it closes by itself. */
async function openMenu(page: Page) {
  // By its element, as roles don't find a hidden menu.
  const opening = await page.locator('ion-menu').evaluateHandle((menu) => ({
    over: new Promise((done) => menu.addEventListener('ionDidOpen', () => setTimeout(done, 500))),
  }))
  await page.getByRole('button', { name: 'Меню' }).last().click()
  await opening.evaluate(({ over }) => over)
}

test('the menu beside the page can be opened after the tablet was turned', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize({ width: 1100, height: 800 })
  await page.goto('/')
  await signIn()
  const menu = page.getByRole('navigation')
  await menu.getByRole('link', { name: 'Новости' }).click()
  await expect(page).toHaveURL(/\/news/)
  await page.setViewportSize({ width: 800, height: 1100 })
  await expect(menu).toBeHidden()
  await openMenu(page)
  await expect(menu).toBeVisible()
})

test('the menu works after a back swipe from the same edge', async ({ page, signIn, phone }) => {
  await page.goto('/')
  await signIn()
  const menu = page.getByRole('navigation')
  const greeting = page.getByText('Здравствуйте')
  await openMenu(page)
  // An entry that is still moving into view would be scrolled to by the click.
  await expect(greeting).toBeInViewport({ ratio: 1 })
  await menu.getByRole('link', { name: 'Уроки' }).click()
  await expect(menu).toBeHidden()
  const touch = await page.context().newCDPSession(page)
  const finger = (type: 'touchStart' | 'touchMove' | 'touchCancel', x?: number) =>
    touch.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: x === undefined ? [] : [{ x, y: 400 }],
    })
  await finger('touchStart', 3)
  for (const x of [8, 16, 24, 32]) await finger('touchMove', x)
  await finger('touchCancel')
  await phone.pressBack()
  await expect(menu).toBeHidden()

  await openMenu(page)
  await expect(menu).toBeVisible()
  // The new page took the focus while the menu closed, which mustn't scroll the menu.
  await expect(greeting).toBeInViewport()
})

test('the second tap of a double tap doesn’t press what the first has opened', async ({
  page,
  signIn,
  phone,
}) => {
  await open(page, signIn, '/news')
  const button = page.getByRole('button', { name: 'Меню' })
  await expect(button).toBeVisible()
  const { x, y } = (await button.boundingBox())!
  const place = [x + 22, y + 22] as const
  const tap = await finger(page)
  const menu = page.getByRole('navigation')
  /** The second click of a double click, or a quick third one. */
  const clickAgain = async (clickCount = 2) => {
    await page.mouse.down({ clickCount })
    await page.mouse.up({ clickCount })
  }
  const doubleTaps = [
    [() => tap(...place), () => tap(...place, 0.2)],
    [() => tap(...place, 1), () => tap(...place, 1.4)],
    [() => page.mouse.click(...place), () => clickAgain()],
  ] as const
  for (const [first, second] of doubleTaps) {
    await first()
    await expect(menu).toBeVisible()
    // The menu's logo, a link to home, is at the place of the button.
    await second()
    await menu.getByRole('link', { name: 'Уроки' }).click()
    await expect(page).toHaveURL(/lessons/)
    await expect(menu).toBeHidden()
    await phone.pressBack()
    await expect(page).toHaveURL(/\/news/)
  }

  await page.mouse.click(...place)
  await expect(menu).toBeVisible()
  await clickAgain()
  await clickAgain(3)
  await expect(menu).toBeHidden()
})

test('the back button closes the topmost window, then goes back, then leaves the app', async ({
  page,
  signIn,
  phone,
}) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Новости')
  await expect(page).toHaveURL(/\/news/)
  await page.getByRole('button', { name: 'Меню' }).last().click()
  await expect(page.getByRole('navigation')).toBeVisible()
  await phone.pressBack()
  await expect(page.getByRole('navigation')).toBeHidden()
  await expect(page).toHaveURL(/\/news/)
  await phone.pressBack()
  await expect(page).toHaveURL('/')
  await phone.pressBack()
  await expect.poll(() => phone.calls('App.minimizeApp')).toHaveLength(1)
})

test('the browser’s "back" leaves the app after a sign-out', async ({ page, signIn }) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Новости')
  await expect(page).toHaveURL(/\/news/)
  await choose(page, 'Выйти')
  // Home and news are closed now.
  for (const address of [/\/login/, /\/login/, /\/login/, 'about:blank']) {
    await expect(page).toHaveURL(address)
    await page.goBack()
  }
})

test('"back" doesn’t lead past a sign-in or sign-out', async ({ page, signIn, phone }) => {
  const expectToLeave = async () => {
    const { length } = await phone.calls('App.minimizeApp')
    await phone.pressBack()
    await expect.poll(() => phone.calls('App.minimizeApp')).toHaveLength(length + 1)
  }
  await page.goto('/')
  await page.getByText('Напишите нам').click()
  await expect(page).toHaveURL('/support')
  await phone.openLink('com.quorvane.veltrano:///login')
  await expect(page.getByText('Забыли пароль?')).toBeVisible()
  await signIn()
  await expect(page).toHaveURL('/')
  await expectToLeave()

  await choose(page, 'Новости')
  await choose(page, 'Выйти')
  await expect(page.getByText('Забыли пароль?')).toBeVisible()
  await expectToLeave()
  await signIn()
  await expect(page).toHaveURL('/')
  await expectToLeave()
})

test('a closed module shows a message and opens when the portal opens it', async ({
  page,
  signIn,
  phone,
  portal,
}) => {
  const reach = portal.fail('GET /api/v1/modules', 502)
  await open(page, signIn, '/pulse')
  // Until the modules have loaded the page doesn't say that it is closed.
  const again = page.getByRole('button', { name: 'Обновить' })
  await expect(again).toBeVisible()
  reach()
  const restore = portal.fail('GET /api/v1/modules', 200, { items: [] })
  const answer = portal.delay('GET /api/v1/modules', 60_000)
  await expect(page.getByRole('heading', { name: 'Загрузка' })).toBeVisible()
  answer()
  await expect(page.getByText(/^Совсем скоро здесь появится/)).toBeVisible()
  await expect(page, 'a reload tries it once more').toHaveURL('/pulse')
  await phone.tapPush({ url: 'com.quorvane.veltrano:///pulse' })
  await phone.openLink('com.quorvane.veltrano:///settings')
  await expect(page).toHaveURL('/settings')
  await page.goBack()
  await expect(page.getByText(/^Совсем скоро здесь появится/)).toBeVisible()
  await expect(page, '"back" tries it, too').toHaveURL('/pulse')
  restore()
  await page.goBack()
  await expect(page, 'and leaves the closed page').toHaveURL('/')
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
  await choose(page, 'Пульс')
  await expect(page.getByRole('article').first()).toBeVisible()
  await expect(page).toHaveURL('/pulse')
  await expect(page.getByText(/^Совсем скоро здесь появится/)).toBeHidden()
})

test('modules and pages load by themselves after network errors', async ({
  page,
  signIn,
  phone,
  portal,
  setOnline,
}) => {
  const notifyModules = portal.disconnect('GET /api/v1/modules')
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
  await setOnline(false)
  await page.goto('/pulse')
  await expect(page.getByRole('button', { name: 'Обновить' })).toBeVisible()
  const code = new Promise<() => void>((begin) =>
    page.route(/PulseFeedPage.*js/, (route) => begin(() => void route.continue())),
  )
  notifyModules()
  await setOnline(true)
  const load = await code
  await expect(page.getByRole('heading', { name: 'Загрузка' }), 'not "closed"').toBeVisible()
  // Another page that is chosen meanwhile can't be loaded.
  await loseFiles(page, /SettingsPage.*js/)
  await phone.openLink('com.quorvane.veltrano:///settings')
  await page.getByRole('button', { name: 'Обновить' }).click()
  load()
  await expect(page.getByRole('article').first()).toBeVisible()

  const restoreLessons = portal.disconnect('GET /api/v1/lesson')
  await phone.openLink('com.quorvane.veltrano:///lessons')
  await expect(page.getByText('Портал не отвечает')).toBeVisible()
  // The phone has never reported that the network was lost.
  restoreLessons()
  await readTo(page.getByRole('article'), 'Как рассказать о товаре')

  // Safari aborts requests when a page is left, and restores that page on "back".
  const restoreEvents = portal.disconnect('GET /api/v1/event')
  await phone.openLink('com.quorvane.veltrano:///events')
  await expect(page.getByText('Портал не отвечает')).toBeVisible()
  restoreEvents()
  await page.evaluate(() => dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })))
  await readTo(page.getByRole('article'), 'Планёрка магазина')
})

test('opening the menu loads the modules again after an error', async ({
  page,
  signIn,
  portal,
}) => {
  const notifyModules = portal.disconnect('GET /api/v1/modules')
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
  await expect.poll(() => portal.requests.some(({ path }) => path === '/api/v1/modules')).toBe(true)
  notifyModules()
  await choose(page, 'Пульс')
  await expect(page).toHaveURL('/pulse')
})

test('the menu stays open when entries are added while the mouse is pressed', async ({
  page,
  signIn,
  portal,
}) => {
  const answer = portal.delay('GET /api/v1/modules', 60_000)
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  await openMenu(page)
  const menu = page.getByRole('navigation')
  await menu.getByText('Выйти', { exact: true }).hover()
  await page.mouse.down()
  answer()
  const entry = menu.getByText('Пульс', { exact: true })
  await expect(entry).toBeVisible()
  await page.mouse.up()
  await entry.click()
  await expect(page).toHaveURL('/pulse')
})

test('after lost code a page shows an error, and a window opens once it has loaded', async ({
  page,
  signIn,
}) => {
  await inBrowser(page)
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
  await page.waitForLoadState('networkidle')
  const restoreFiles = await loseFiles(page, '**/assets/**')
  const bell = page.getByRole('link', { name: /^Уведомления/ })
  await bell.click()
  await expect(page.getByText('Нет соединения с интернетом. Попробуйте позже.')).toBeVisible()
  const lost = page.waitForEvent('requestfailed')
  await page.getByRole('button', { name: 'Быстрые ссылки' }).click()
  await lost
  restoreFiles()
  await expect(page.getByRole('dialog', { name: 'Быстрые ссылки' })).toBeVisible()
  await page.keyboard.press('Escape')
  await bell.click()
  await expect(page.getByRole('heading', { name: 'Уведомления', level: 1 })).toBeVisible()
})

test('a reload is offered if the menu’s code failed to load', async ({ page, signIn }) => {
  await inBrowser(page)
  const code = /assets\/late-/
  // As in browsers that never request a failed module again: the file loads, its import fails.
  await page.route(code, (route) =>
    route.request().resourceType() === 'fetch' ? route.continue() : route.abort('connectionfailed'),
  )
  await page.goto('/')
  await signIn()
  const newStart = page.getByRole('status').getByRole('button', { name: 'Обновить' })
  await expect(newStart).toBeVisible()
  await page.unroute(code)
  await newStart.click()
  await choose(page, 'Пульс')
  await expect(page).toHaveURL('/pulse')
})

test('after a new release windows offer a reload, and pages reload by themselves', async ({
  page,
  signIn,
}) => {
  await inBrowser(page)
  await page.clock.install()
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
  // The last element that home loads.
  await expect(page.getByRole('button', { name: 'Пройти опрос' })).toBeVisible()
  await page.waitForLoadState('networkidle')
  // The server answers with index.html for removed files.
  await page.route('**/assets/**', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }),
  )
  const newer = page.getByRole('status').getByRole('button', { name: 'Обновить' })
  // The reload is offered again with each tap.
  for (const name of ['Быстрые ссылки', 'Быстрые ссылки', /^Коннект/, /^Коннект/]) {
    await page.getByRole('button', { name }).click()
    await expect(newer).toBeVisible()
    await page.clock.fastForward(15_000)
    await expect(newer).toBeHidden()
  }
  await page.route('/notifications', async (route) => {
    await page.unroute('**/assets/**')
    await route.continue()
  })
  await page.getByRole('link', { name: /^Уведомления/ }).click()
  await expect(page.getByRole('heading', { name: 'Уведомления', level: 1 })).toBeVisible()
})

test('after an offline start the first page opened online loads everything', async ({
  page,
  signIn,
  phone,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
  // The network is lost while the app is closed.
  await page.evaluate(() => sessionStorage.setItem('offline', '1'))
  const reconnect = portal.disconnect('* /*')
  await page.reload()
  await expect(page.getByText('Нет соединения с интернетом')).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()

  reconnect()
  const before = portal.requests.length
  await phone.network(true)
  await choose(page, 'Новости')
  await expect
    .poll(() => portal.requests.slice(before).map(({ path }) => path))
    .toContain('/api/v1/modules')
})

test('offline writes wait for their user after the session has ended', async ({
  page,
  signIn,
  setOnline,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
  const lesson = portal.world.lessons[0]!
  await page.goto(`/lesson/${lesson.id}`)
  const mark = page.getByRole('button', { name: 'Добавить урок в сохранённое' })
  await expect(mark).toHaveAttribute('aria-pressed', 'false')
  await setOnline(false)
  await mark.click()
  await expect(mark).toHaveAttribute('aria-pressed', 'true')

  portal.world.sessions.clear()
  await setOnline(true)
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page).toHaveURL(/\/login/)
  await signIn()
  await expect.poll(() => lesson.favorites.size).toBe(1)
})

test('a language chosen offline is applied to the open page when the network is back', async ({
  page,
  signIn,
  phone,
  setOnline,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
  await phone.openLink('com.quorvane.veltrano:///settings')
  await setOnline(false)
  await page.getByRole('button', { name: /^Язык/ }).click()
  await page.getByRole('button', { name: 'English' }).click()
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()
  await phone.pressBack()
  const posts = page.getByRole('heading', { name: 'New posts' })
  await expect(posts).toBeVisible()

  const before = portal.requests.length
  await setOnline(true)
  await expect
    .poll(() => portal.requests.slice(before).map(({ path }) => path))
    .toContain('/api/v1/dashboard_new')
  await expect(posts).toHaveCount(1)
})

test('text typed after that stays', async ({ page, setOnline }) => {
  await page.goto('/login')
  await expect(page.getByLabel('Почта или логин')).toBeVisible()
  await setOnline(false)
  await page.getByRole('button', { name: /^Язык/ }).click()
  await page.getByRole('button', { name: 'English' }).click()
  await page.getByLabel('Email or login').fill(exampleSignIn.login)
  await page.getByLabel('Password', { exact: true }).fill(exampleSignIn.password)
  await page.getByRole('checkbox').check()
  await setOnline(true)
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
  await expect(page.getByRole('heading', { name: 'New posts' })).toBeVisible()
})

test('the portal’s names of its modules are shown at once after a restart', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/library')
  await expect(page.getByRole('heading', { name: 'База знаний' })).toBeVisible()
  portal.disconnect('GET /api/v1/quorvane/translations/ru')
  await page.reload()
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('База знаний')
})
