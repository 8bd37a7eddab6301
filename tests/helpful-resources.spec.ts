import { choose, expect, readTo, test } from './journey'

test('two links can be pinned one after the other on a slow network', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Полезные ссылки')
  const openActions = async (link: string) =>
    (await readTo(page.getByRole('article'), link))
      .getByRole('button', { name: /^Действия/ })
      .click()
  portal.delay('POST /api/v1/usefulResources/*', 1000)
  for (const link of ['Почта', 'Скидки партнёров']) {
    await openActions(link)
    await page.getByRole('button', { name: 'Закрепить' }).click()
    await expect(page.getByRole('dialog')).toHaveCount(0)
  }
  const restore = portal.delay('GET /api/v1/usefulResources/list', 60_000)
  await expect.poll(() => portal.world.helpfulResources.pinned.get(1)).toEqual([6, 3, 1])
  // The list doesn't show the pins yet.
  await openActions('Почта')
  await expect(page.getByRole('button', { name: 'Открепить' })).toBeVisible()
  restore()
})

test('a link pinned in a search stays pinned, and the search stays', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Полезные ссылки')
  const links = page.getByRole('article')
  await readTo(links, 'График смен')
  await expect(page.getByText('Старый сайт заявок')).toBeHidden()

  // A search that fails leaves its field on the page.
  const answer = portal.fail('GET /api/v1/usefulResources/list', 500)
  await page.getByPlaceholder('Поиск').fill('склад')
  await expect(page.getByRole('button', { name: 'Обновить' })).toBeVisible()
  answer()
  await page.getByRole('button', { name: 'Обновить' }).click()
  await expect(page.getByPlaceholder('Поиск')).toHaveValue('склад')
  await expect(links).toHaveCount(1)
  // The answer is lost. A second call would unpin the link.
  portal.loseAnswer('POST /api/v1/usefulResources/*', { times: 1 })
  await links.getByRole('button', { name: /^Действия/ }).click()
  await page.getByRole('button', { name: 'Закрепить' }).click()
  await expect(page.getByText('Ссылка закреплена')).toBeVisible()
  await expect(links).toHaveCount(1)

  // A failed pin isn’t reported as done, though the link is behind many pinned ones.
  const { items, pinned } = portal.world.helpfulResources
  const own = pinned.get(1)!
  pinned.set(1, [...items.map(({ id }) => id).filter((id) => id !== own[0]), own[0]!])
  const restore = portal.disconnect('POST /api/v1/usefulResources/*')
  await links.getByRole('button', { name: /^Действия/ }).click()
  await page.getByRole('button', { name: 'Открепить' }).click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  restore()
  pinned.set(1, own)

  await page.getByRole('button', { name: 'Очистить' }).click()
  const way = await readTo(links, 'Как добраться до склада')
  await way.getByRole('button').first().click()
  await expect(page).toHaveURL('/news/43')
})
