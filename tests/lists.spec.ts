import { expect, open, readTo, test as release } from './journey'
import { test } from './kit'

test('a long list in a window goes on as one scrolls, also after a page that failed', async ({
  page,
  openKit,
}) => {
  await openKit('pagedlist')
  await page.getByRole('button', { name: 'Длинный список в окне' }).click()
  const window = page.getByRole('dialog')
  const rows = window.getByRole('listitem')
  const scroll = () =>
    window.getByRole('list').evaluate((list) => list.lastElementChild?.scrollIntoView())

  // The first page ends so near that the second follows by itself.
  await expect(rows).toHaveCount(40)
  await scroll()
  await expect(window.getByRole('button', { name: 'Обновить' })).toBeVisible()
  await expect(rows).toHaveCount(40)
  await expect(async () => {
    await window.getByRole('list').hover()
    await page.mouse.wheel(0, -200)
    await scroll()
    expect(await rows.count()).toBeGreaterThan(40)
  }).toPass()
  await expect(window.getByRole('button', { name: 'Пригласить' })).toBeInViewport()
})

release.describe('a portal that gives little at a time', () => {
  release.use({ lists: ['short'] })

  release(
    'a list that was read to its end still reaches there when one comes back',
    async ({ page, signIn, portal }) => {
      await open(page, signIn, '/quiz')
      const last = await readTo(page.getByRole('listitem'), 'Новогодний вечер')
      await last.click()
      await expect(page).toHaveURL(/quiz\/\d+$/)
      const before = portal.requests.length
      await page.goBack()
      const anew = () =>
        portal.requests
          .slice(before)
          .filter(({ path }) => path === '/api/v1/quiz')
          .map(({ query }) => query.get('page'))
      await expect.poll(anew).toContain('3')
      await expect(last).toBeVisible()
    },
  )
})
