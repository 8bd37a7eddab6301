import { expect, open, readTo, test as release } from './journey'
import { test } from './kit'

test('a long list in a window loads more while scrolling, and a failed page again by its button', async ({
  page,
  openKit,
}) => {
  await openKit('pagedlist')
  await page.getByRole('button', { name: 'Длинный список в окне' }).click()
  const window = page.getByRole('dialog')
  const rows = window.getByRole('listitem')
  const scroll = () =>
    window.getByRole('list').evaluate((list) => list.lastElementChild?.scrollIntoView())

  // The end of the first page is near enough to load the second at once.
  await expect(rows).toHaveCount(40)
  await scroll()
  const retry = window.getByRole('button', { name: 'Обновить' })
  await expect(retry).toBeVisible()
  await expect(rows).toHaveCount(40)
  await retry.click()
  await expect.poll(() => rows.count()).toBeGreaterThan(40)
  await expect(window.getByRole('button', { name: 'Пригласить' })).toBeInViewport()
})

release.describe('a portal with short pages', () => {
  release.use({ lists: ['short'] })

  release('after "back" a list loads as many pages as before', async ({ page, signIn, portal }) => {
    await open(page, signIn, '/quiz')
    const last = await readTo(page.getByRole('listitem'), 'Новогодний вечер')
    await last.click()
    await expect(page).toHaveURL(/quiz\/\d+$/)
    const before = portal.requests.length
    await page.goBack()
    const requestedPages = () =>
      portal.requests
        .slice(before)
        .filter(({ path }) => path === '/api/v1/quiz')
        .map(({ query }) => query.get('page'))
    await expect.poll(requestedPages).toContain('3')
    await expect(last).toBeVisible()
  })
})

release(
  'what loads late above a list appears without moving it',
  async ({ page, signIn, portal }) => {
    const departments = portal.delay('GET /api/v1/team/173/list', 60_000)
    await open(page, signIn, '/team/173')
    const member = page.getByRole('article').first()
    await expect(member).toBeVisible()
    const place = await member.boundingBox()
    departments()
    await expect(page.getByRole('link', { name: /Торговый зал/ })).toBeAttached()
    expect(await member.boundingBox()).toEqual(place)
  },
)
