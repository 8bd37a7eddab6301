import type { Page } from '@playwright/test'
import { expect, open, test } from './journey'

/** In the visible list, not those of other tabs. */
const shownNews = (page: Page) =>
  page.locator('[role=tabpanel]:not([inert])').getByRole('heading', { level: 2 })

test('news by category and by views', async ({ page, signIn, portal }) => {
  await open(page, signIn, '/news/category/5')
  await expect(shownNews(page).first()).toHaveText('Собрали 412 коробок для детских домов')
  await page.getByRole('tab', { name: 'Все' }).click()
  await expect(page).toHaveURL('/news/category/0')
  await expect(shownNews(page).first()).toHaveText('Новый склад открывается в январе')

  const [, , third] = portal.world.news.items
  third!.views = 9999
  await page.getByRole('button', { name: 'Сортировка' }).click()
  await page.getByText('Сортировка', { exact: true }).click()
  await page.getByRole('button', { name: 'Популярные' }).click()
  await expect(shownNews(page).first()).toHaveText(third!.title)
})

test('a tab that is tapped while the lists still move to another one shows its own list', async ({
  page,
  signIn,
}) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await open(page, signIn, '/news')
  await expect(shownNews(page).first()).toBeInViewport()
  const moved = page.locator('.qv-swipe').evaluate(
    (lists) =>
      new Promise<void>((resolve) => {
        const all = document.querySelector<HTMLElement>('[role=tab]')
        lists.addEventListener('scroll', () => all?.click(), { once: true })
        lists.addEventListener('scrollend', () => resolve(), { once: true })
      }),
  )
  await page.getByRole('tab', { name: 'Благотворительность' }).click()
  await moved
  await expect(page).toHaveURL('/news/category/0')
  await expect(shownNews(page).first()).toBeInViewport()
})

test('an article opens by the code of a link; a refused like is reverted, an offline one waits', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  const piece = portal.world.news.items.find(({ id }) => id === 41)!
  await open(page, signIn, '/news')
  await page.goto(`/news/n${(piece.id * 7919).toString(36)}w`)
  await expect(page.getByRole('heading', { level: 1, name: piece.title })).toBeVisible()

  const like = page.getByRole('button', { name: /^Понравилось/ })
  const before = piece.likes.size
  const restore = portal.fail('POST /api/v1/news/41/vote', 403, { message: 'Нельзя' })
  await like.click()
  await expect(page.getByText('Нельзя')).toBeVisible()
  await expect(like).toHaveText(String(before))
  restore()

  await setOnline(false)
  await like.click()
  await expect(like).toHaveText(String(before + 1))
  expect(piece.likes.size).toBe(before)
  await setOnline(true)
  await expect.poll(() => piece.likes.size).toBe(before + 1)
  await expect(like).toHaveAttribute('aria-pressed', 'true')

  // Taken back and given again while the portal is slow. By key: a second click would count as a double tap.
  portal.delay('POST /api/v1/news/41/vote', 60_000)
  await like.press('Enter')
  await expect(like).toHaveText(String(before))
  await like.press('Enter')
  await expect(like).toHaveText(String(before + 1))
})

test('home shows the latest news, also after an offline restart', async ({
  page,
  signIn,
  setOnline,
}) => {
  await page.goto('/')
  await signIn()
  const latest = page.getByRole('link', { name: 'Новый склад открывается в январе' })
  await expect(latest).toBeVisible()
  await setOnline(false)
  await page.reload()
  await expect(latest).toBeVisible()
  await setOnline(true)
  await latest.click()
  await expect(page).toHaveURL('/news/41')
})

test('an article’s text fits the screen; a picture beside it takes half of the line at most, and opens with a tap', async ({
  page,
  signIn,
  portal,
}) => {
  const piece = portal.world.news.items[0]!
  piece.text = `<p><img class="l_float" src="/picture/cover/talk.svg" width="800">Рядом</p>
    <h3 style="min-width: 700px; white-space: nowrap">Заголовок, вставленный из документа с широкими полями</h3>
    <p style="margin: 0cm 9cm 6pt">Утверждаю</p>
    <p style="margin-left: 5cm; text-indent: -5cm"><span>Докладчик:</span> Анна</p>
    <p style="text-indent: -18pt"><span>1.</span> Итоги года</p>`
  await open(page, signIn, `/news/${piece.id}`)
  const words = page.getByRole('paragraph').filter({ hasText: 'Рядом' })
  const width = async (element: typeof words) => (await element.boundingBox())?.width ?? 0
  await expect(async () => {
    expect(await width(words.locator('img'))).toBeCloseTo((await width(words)) / 2)
  }).toPass()
  const title = page.getByRole('heading', { name: /^Заголовок/ })
  expect(await title.evaluate((element) => element.scrollWidth)).toBeLessThan(390)
  expect(await width(page.getByText('Утверждаю'))).toBeGreaterThan(100)
  for (const start of ['Докладчик:', '1.'])
    expect((await page.getByText(start, { exact: true }).boundingBox())!.x).toBeGreaterThan(16)
  await words.locator('img').click()
  await expect(page.getByRole('dialog').locator('img')).toBeVisible()
})

test('the text that is being read stays at its place while a picture above it loads', async ({
  page,
  signIn,
  portal,
}) => {
  const piece = portal.world.news.items[0]!
  const lines = Array.from({ length: 40 }, (_, n) => `<p>Строка ${n}</p>`)
  piece.text = `<p><img src="/picture/cover/talk.svg" alt="Склад"></p>${lines.join('')}`
  const load = portal.delay('GET /picture/cover/talk.svg', 60_000)
  await open(page, signIn, `/news/${piece.id}`)
  const line = page.getByText('Строка 30', { exact: true })
  await line.evaluate((element) => element.scrollIntoView({ block: 'center' }))
  const top = async () => (await line.boundingBox())!.y
  const before = await top()
  load()
  const picture = page.getByAltText('Склад')
  await expect.poll(async () => (await picture.boundingBox())!.height).toBeGreaterThan(100)
  expect(Math.abs((await top()) - before)).toBeLessThan(5)
})
