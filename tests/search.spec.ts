import { withoutMark } from '../portal/manners'
import { expect, open, test, writeIn } from './journey'

const field = 'Что будем искать?'

test('a search finds results in all modules; "back" from a result returns to it; "back" again ends it', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await page.getByRole('button', { name: 'Поиск' }).click()

  // The answer to the first search arrives after the second one.
  const restore = portal.delay('GET /api/v1/search/search', 3000)
  await page.getByPlaceholder(field).fill('Соколова')
  await page.getByPlaceholder(field).press('Enter')
  const term = () =>
    portal.requests
      .filter(({ path }) => path === '/api/v1/search/search')
      .at(-1)
      ?.query.get('term')
  await expect.poll(term).toBe('Соколова')
  await page.getByPlaceholder(field).fill('Белкина')
  await expect.poll(term).toBe('Белкина')
  restore()
  const person = page.getByRole('article').filter({ hasText: 'Старший продавец' })
  await expect(person).toBeVisible()
  await expect(page.getByRole('link', { name: /Соколова/ })).toHaveCount(0)

  await page.getByRole('tab', { name: /^Новости/ }).click()
  await expect(person).toHaveCount(0)
  const news = page.getByRole('link', { name: 'Марина Белкина — управляющая года', exact: true })
  // The description is in the middle.
  await page.getByRole('article').filter({ has: news }).click()
  await expect(page).toHaveURL(/\/news\//)
  await page.goBack()
  await expect(page.getByPlaceholder(field)).toHaveValue('Белкина')
  await expect(page.getByRole('tab', { name: /^Новости/ })).toHaveAttribute('aria-selected', 'true')

  // Until the article has faded out.
  await expect(page.getByRole('button', { name: 'Назад' })).toHaveCount(1)
  await page.getByRole('button', { name: 'Назад' }).click()
  await expect(page).toHaveURL('/')
  await page.getByRole('button', { name: 'Поиск' }).click()
  await expect(page.getByPlaceholder(field)).toHaveValue('')
  await expect(page.getByRole('button', { name: 'Белкина' })).toBeVisible()

  const refuse = portal.fail('GET /api/v1/search/history/delete', 403, { message: 'Нельзя' })
  await page.getByRole('button', { name: 'Очистить' }).click()
  await expect(page.getByText('Нельзя')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Белкина' })).toBeVisible()
  refuse()
  await page.getByRole('button', { name: 'Очистить' }).click()
  await expect(page.getByText('Вы искали')).toHaveCount(0)

  await writeIn(page.getByPlaceholder(field), 'Марина Билкина')
  await expect(page.getByText('Ничего не найдено')).toBeVisible()
  // The space between the words didn't start a search for the first one.
  expect(portal.requests.map(({ query }) => query.get('term'))).not.toContain('Марина')
})

test('results are links to pages of the app; closed modules have none', async ({
  page,
  signIn,
  portal,
}) => {
  portal.world.settings.closedModules = ['news']
  await open(page, signIn, '/search')
  await page.getByPlaceholder(field).fill('Белкина')
  const found = page.getByRole('article')
  const person = found.filter({ hasText: 'Старший продавец' }).getByRole('link').first()
  await expect(person).toHaveAttribute('href', /^\/profile\/user\/\d+$/)
  await expect(found.filter({ hasText: 'управляющая года' })).toHaveCount(0)
  await expect(page.getByRole('tab', { name: 'Новости' })).toHaveCount(0)
  await expect(page.getByRole('tab', { name: `Все ${await found.count()}` })).toBeVisible()
})

test('a tag opens the search for it; more tags narrow the results', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  // Few enough for the only page of a search by tags, in any order.
  const posts = portal.world.blogs.posts
  portal.world.blogs.posts = posts.filter(
    ({ id, title }) => id === 498 || /стоя|десять/.test(title),
  )
  const found = (name: string) => page.getByRole('link', { name, exact: true })
  await page.goto('/blogs/498')
  await page.getByRole('button', { name: 'команда' }).click()
  await expect(page).toHaveURL('/search')
  const meeting = found('Планёрка стоя: эксперимент на месяц')
  await expect(meeting).toBeVisible()

  await page.getByRole('button', { name: 'Теги' }).click()
  const tags = page.getByRole('dialog')
  await expect(tags.getByRole('button', { name: 'Применить' })).toBeDisabled()
  await tags.getByRole('button', { name: 'спорт' }).click()
  await tags.getByRole('button', { name: 'Применить' }).click()
  await expect(found('Как мы пробежали десять километров и никого не потеряли')).toBeVisible()
  await expect(meeting).toHaveCount(0)
  const { query } = portal.requests.filter(({ path }) => path === '/api/v1/search/search').at(-1)!
  expect(query.getAll('tags[]').map(withoutMark)).toEqual(['команда', 'спорт'])

  // After a failed search the field still works.
  const restore = portal.disconnect('GET /api/v1/search/search')
  await page.getByPlaceholder(field).fill('собака')
  await expect(page.getByRole('button', { name: 'Обновить' })).toBeVisible()
  // The list loads by itself once the portal answers.
  restore()

  // "Back" leads to this search, also after another one that began at its result.
  await found('Как мы пробежали десять километров и никого не потеряли').click()
  await expect(page).toHaveURL(/\/blogs\//)
  await page.getByRole('button', { name: 'Поиск' }).click()
  await expect(page).toHaveURL('/search')
  await phone.pressBack()
  await expect(page).toHaveURL(/\/blogs\//)
  await phone.pressBack()
  await expect(page.getByPlaceholder(field)).toHaveValue('собака')
})
