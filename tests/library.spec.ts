import type { Page } from '@playwright/test'
import { expect, open, test } from './journey'

/** In the visible list, not those of other tabs. */
const shown = (page: Page) => page.locator('[role=tabpanel]:not([inert])')
const card = (page: Page, title: string | RegExp) =>
  shown(page).getByRole('article').filter({ hasText: title })

/** Presses "show more", which names the number of next and remaining items. */
async function showMore(page: Page) {
  const [issues, more] = [card(page, /выпуск/), shown(page).getByText('Показать ещё')]
  const before = await issues.count()
  const [next = 0, rest = 0] = (await more.innerText()).match(/\d+/g)!.map(Number)
  await more.dblclick()
  await expect(issues).toHaveCount(before + next)
  await expect(more).toContainText(`из ${rest - next}`)
}

test('a category opens by its address; more pages load; a search applies to all lists', async ({
  page,
  signIn,
  portal,
  phone,
  setOnline,
}) => {
  await open(page, signIn, '/library/category/5')
  await expect(page.getByRole('tab', { name: 'Товар' })).toHaveAttribute('aria-selected', 'true')
  await expect(card(page, 'Словарь тканей')).toBeVisible()

  await showMore(page)
  // A later visit shows changes and restores the position.
  const read = await card(page, /выпуск/).count()
  await page.evaluate(() => {
    const { now } = Date
    Date.now = () => now() + 120_000
  })
  portal.world.library.pages.find(({ id }) => id === 32)!.title = 'Словарь тканей и нитей'
  await phone.foreground(true)
  await expect(card(page, 'Словарь тканей и нитей')).toBeVisible()
  await expect(card(page, /выпуск/)).toHaveCount(read)

  const sentRequests = () =>
    portal.requests.filter(({ path }) => path.startsWith('/api/v1/library'))
  const search = shown(page).getByPlaceholder('Поиск')
  await search.fill('вып')
  await expect(card(page, 'Словарь тканей')).toBeHidden()
  await expect(card(page, /выпуск/).first()).toBeVisible()
  // Two letters don't search: further pages belong to the last search.
  await search.fill('вы')
  await showMore(page)
  expect(sentRequests().at(-1)!.query.get('term')).toBe('вып')

  await page.getByRole('tab', { name: 'Кадры и льготы' }).click()
  await expect(page).toHaveURL('/library/category/7')
  await expect(shown(page).getByText('Ничего не найдено')).toBeVisible()
  await shown(page).getByRole('button', { name: 'Очистить' }).click()
  await expect(card(page, 'Отпуска и больничные')).toBeVisible()

  // A found folder may have no matching content, but a button to show all.
  await shown(page).getByPlaceholder('Поиск').fill('больничные')
  await expect(card(page, /./)).toHaveCount(1)
  await card(page, 'Отпуска и больничные').getByRole('link').first().click()
  await page.getByRole('button', { name: 'Показать всё' }).click()
  await expect(page.getByText('Заявление на отпуск.docx')).toBeVisible()
  await page.goBack()
  await expect(card(page, 'Отпуска и больничные')).toBeVisible()

  // An offline search doesn't remove loaded lists.
  await setOnline(false)
  await shown(page).getByPlaceholder('Поиск').fill('льготы')
  await expect(shown(page).getByText('Нет соединения с интернетом')).toBeVisible()
  await shown(page).getByRole('button', { name: 'Очистить' }).click()
  await expect(card(page, 'Отпуска и больничные')).toBeVisible()
})

test('nested folders; an opened file loses its "new" mark; full links are copied', async ({
  page,
  signIn,
  context,
  portal,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const { files } = portal.world.library
  files.find(({ title }) => title === 'Логотип цветной')!.seenBy.clear()
  files.find(({ title }) => title === 'План эвакуации')!.seenBy.clear()
  const viewer = page.getByRole('dialog', { name: /^Изображение/ })
  await open(page, signIn, '/library/category/3')
  const folder = card(page, 'Охрана труда')
  await expect(folder.getByText('Новое')).toBeAttached()
  await folder.getByRole('link').first().click()
  await page
    .getByRole('button', { name: /План эвакуации\.JPG/ })
    .first()
    .click()
  await expect(viewer).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(viewer).toBeHidden()
  await page.goBack()
  await expect(folder).toBeVisible()
  await expect(folder.getByText('Новое')).not.toBeAttached()

  await page.getByRole('tab', { name: 'Бренд и реклама' }).click()
  await card(page, 'Фирменный стиль').getByRole('link').first().click()
  await page.getByRole('link', { name: /Логотипы 2\sфайла/ }).click()
  await expect(page.getByRole('heading', { level: 1, name: 'Логотипы' })).toBeVisible()

  const logo = page.getByRole('article').filter({ hasText: 'Логотип цветной.png' })
  await expect(logo.getByText('Новое')).toBeAttached()
  // The second click of a double click doesn't close the viewer.
  await logo.getByRole('button').first().click({ clickCount: 2, delay: 90 })
  await expect(logo.getByText('Новое')).not.toBeAttached()
  await expect(viewer).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(viewer).toBeHidden()

  await logo.getByRole('button', { name: /^Подробнее/ }).click()
  await page.getByRole('button', { name: 'Скопировать ссылку' }).click()
  await expect(page.getByText('Ссылка скопирована')).toBeVisible()
  const copied = await page.evaluate(() => navigator.clipboard.readText())
  expect(copied).toMatch(/^http:\/\/localhost:8200\/library\/file\/\d+$/)

  await page.goBack()
  await expect(page.getByRole('heading', { level: 1, name: 'Фирменный стиль' })).toBeVisible()
})

test('a page: a refused like is reverted; its link opens a category of the library', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/library')
  await card(page, 'Как оформить возврат').getByRole('link').first().click()
  const like = page.getByRole('button', { name: /^Понравилось/ })
  await expect(like).toHaveText('3')
  portal.fail('POST /api/v1/library/page/*/vote', 403, { message: 'Нельзя' })
  await like.click()
  await expect(page.getByText('Нельзя')).toBeVisible()
  await expect(like).toHaveText('3')

  await page.getByRole('link', { name: 'стандарты и регламенты' }).click()
  await expect(page).toHaveURL('/library/category/3')
  await expect(card(page, 'Охрана труда')).toBeVisible()
})

test('home shows new and recently read materials, and no empty tabs', async ({
  page,
  signIn,
  portal,
}) => {
  const { files, pages } = portal.world.library
  const seen = pages.find(({ title }) => title === 'Словарь тканей')!
  const picture = files.find(({ title }) => title === 'Витрина «Северное сияние»')!
  picture.seenBy.clear()
  picture.published = new Date()
  await page.goto('/')
  await signIn()
  const widget = page
    .locator('section')
    .filter({ has: page.getByRole('heading', { name: 'Библиотека' }) })
  const file = widget.getByRole('button', { name: 'Витрина «Северное сияние»' })
  await expect(file).toContainText('новое')
  await file.click()
  await expect(page.getByRole('dialog', { name: /^Изображение/ })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(file).not.toContainText('новое')

  await widget.getByRole('tab', { name: 'Недавние' }).click()
  await widget.getByRole('button', { name: seen.title }).click()
  await expect(page).toHaveURL(`/library/page/${seen.id}`)
  await expect(page.getByRole('heading', { level: 1, name: seen.title })).toBeVisible()
  await page.goBack()
  await expect(widget.getByRole('tab', { name: 'Недавние', selected: true })).toBeVisible()

  await widget.getByRole('button', { name: seen.title }).click()
  await expect(page).toHaveURL(`/library/page/${seen.id}`)
  portal.world.library.files = []
  portal.world.library.pages = []
  await page.goBack()
  await expect(page.getByText('Новые посты')).toBeVisible()
  await expect(widget).toBeHidden()
})
