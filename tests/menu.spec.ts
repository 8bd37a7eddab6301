import { answered, choose, expect, open, test } from './journey'

/** Cards in view that aren't drawn. */
const blankCards = () =>
  [...document.querySelectorAll('.far')].filter((card) => {
    const { top, bottom, left, width } = card.getBoundingClientRect()
    return width > 0 && bottom > 0 && top < innerHeight && left >= 0 && left < innerWidth
  }).length

test('lists opened from the menu are drawn completely, on fast and slow phones', async ({
  page,
  signIn,
  portal,
}) => {
  test.slow()
  const slow = { timeout: 30_000 }
  await open(page, signIn, '/')
  const processor = await page.context().newCDPSession(page)
  // The list may be drawn while the menu is still closing.
  for (const rate of [1, 1, 4]) {
    await processor.send('Emulation.setCPUThrottlingRate', { rate })
    for (const entry of ['Пульс', 'Блоги', 'Звёзды']) {
      await choose(page, entry)
      await expect(page.getByRole('heading', { name: entry, level: 1 })).toBeVisible(slow)
      const rows = page.getByRole('main').getByRole('listitem').filter({ visible: true })
      await expect(rows.nth(1)).toBeVisible(slow)
      await rows.last().scrollIntoViewIfNeeded()
      await expect
        .poll(() => page.evaluate(blankCards), {
          ...slow,
          message: `${entry}, slower ${rate} times`,
        })
        .toBe(0)
    }
  }

  // The next visit shows changes of the portal.
  await choose(page, 'Блоги')
  await expect(page).toHaveURL('/blogs')
  portal.world.people.find(({ id }) => id === 1)!.lastName = 'Переименованная'
  await choose(page, 'Звёзды')
  await expect(page.getByRole('listitem').filter({ hasText: 'Переименованная' })).toBeVisible(slow)
})

test('a like on home is also shown in the feed, and can be removed there', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/')
  const words = /завернули 214 коробок/
  const like = page
    .getByRole('article')
    .filter({ hasText: words })
    .last()
    .getByRole('button', { name: 'Понравилось' })
  await expect(like).toHaveAttribute('aria-pressed', 'false')
  await choose(page, 'Пульс')
  await expect(page).toHaveURL('/pulse')
  await expect(like).toHaveAttribute('aria-pressed', 'false')
  await page.goBack()
  await expect(page).toHaveURL('/')
  await like.click()
  await page.goForward()
  await expect(page).toHaveURL('/pulse')
  await expect(like).toHaveAttribute('aria-pressed', 'true')
  // The app ignores a tap right after a page change.
  await expect(async () => {
    if ((await like.getAttribute('aria-pressed')) === 'true') await like.click()
    await expect(like).toHaveAttribute('aria-pressed', 'false', { timeout: 1000 })
  }).toPass()
  const post = portal.world.pulse.posts.find(({ text }) => words.test(text.replace(/<.*?>/g, '')))!
  await expect.poll(() => post.likes.has(1)).toBe(false)
  await page.goBack()
  await expect(like).toHaveAttribute('aria-pressed', 'false')
})

test('the page that was tapped last opens, though a tab or window of the one before loads meanwhile', async ({
  page,
  signIn,
  portal,
}) => {
  const holdCode = async (name: string) => {
    let load = () => {}
    const loading = new Promise<void>((resolve) => (load = resolve))
    await page.route(`**/assets/${name}-*.js`, async (route) => {
      await loading
      await route.continue()
    })
    return load
  }
  await open(page, signIn, '/')
  const loadReports = await holdCode('DepartmentsPage')
  const tabs = portal.delay('GET /api/v1/assessment360/tabs', 60_000)
  await choose(page, 'Оценка 360°')
  await tabs.received
  await choose(page, 'Фотоотчёты')
  tabs()
  await page.waitForTimeout(500)
  loadReports()
  await expect(page.getByRole('link', { name: 'Магазин «Маяк»' })).toBeVisible()

  await choose(page, 'Звёзды')
  const [loadRules, loadPulse] = [await holdCode('ModalRules'), await holdCode('PulseFeedPage')]
  await page.getByRole('button', { name: 'Правила' }).click()
  await choose(page, 'Пульс')
  loadRules()
  await page.waitForTimeout(500)
  loadPulse()
  await expect(page).toHaveURL('/pulse')
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

for (const timezoneId of ['Europe/Kaliningrad', 'Asia/Vladivostok', 'America/New_York']) {
  test.describe(timezoneId, () => {
    test.use({ timezoneId })
    test('days and the time of a scheduled post are in the portal’s time zone', async ({
      page,
      signIn,
      portal,
    }) => {
      // Midnight in Moscow, which is the evening before in New York.
      const midnight = new Date('2026-03-05T00:00:00+03:00')
      portal.world.stars.awards.forEach((award) => (award.date = midnight))
      await open(page, signIn, '/stars/user/12')
      await expect(page.getByText(/5 марта/).first()).toBeVisible()
      await expect(page.getByText(/[46] марта/)).toHaveCount(0)

      const post = portal.world.blogs.posts.find(({ id }) => id === 502)!
      post.published = new Date('2030-03-05T00:30:00+03:00')
      await page.goto('/blogs/502')
      await expect(page.getByText('5 марта 2030 в 00:30 (UTC +03:00)')).toBeVisible()
      await page.goto('/blogs/edit/502')
      await expect(page.getByLabel('(UTC +03:00)')).toHaveValue('05.03.2030 00:30')
    })
  })
}

test('"back" leaves a page that opens its first tab, also if that came late or was chosen again', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await open(page, signIn, '/pulse')
  // "Back" would only close it.
  const menu = page.locator('ion-menu.show-menu')
  const pages = [
    ['План развития', '/plans/my_team', 'development_plan/tabs'],
    ['Фотоотчёты', '/photoreports/my', 'photo-report/departments/tabs'],
    ['Рейтинг', '/rating/score', 'rating'],
    ['Оценка 360°', '/feedback360/assessment', 'assessment360/tabs'],
  ] as const
  for (const [name, address, call] of pages) {
    const answer = portal.delay(`GET /api/v1/${call}`, 60_000)
    await choose(page, name)
    await expect(page).toHaveURL(address.replace(/\/[^/]*$/, ''))
    await choose(page, 'Звёзды')
    await expect(page).toHaveURL('/stars')
    await expect(menu).toHaveCount(0)
    const tabs = answered(page, new RegExp(`/api/v1/${call}`))
    answer()
    await tabs
    await phone.pressBack()
    await expect(page).toHaveURL(address)
    await choose(page, name)
    await expect(menu).toHaveCount(0)
    await phone.pressBack()
    await expect(page).toHaveURL('/pulse')
  }
})
