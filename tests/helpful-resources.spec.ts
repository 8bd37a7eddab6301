import { choose, expect, test } from './journey'

test('a link is pinned while searching: the search stays, and so does the pin', async ({
  page,
  signIn,
}) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Полезные ссылки')
  const links = page.getByRole('article')
  await expect(links.first()).toContainText('График смен')
  await expect(page.getByText('Старый сайт заявок')).toBeHidden()

  await page.getByPlaceholder('Поиск').fill('склад')
  await expect(links).toHaveCount(1)
  await links.getByRole('button', { name: /^Действия/ }).click()
  await page.getByRole('button', { name: 'Закрепить' }).click()
  await expect(page.getByText('Ссылка закреплена')).toBeVisible()
  await expect(links).toHaveCount(1)

  await page.getByRole('button', { name: 'Очистить' }).click()
  await expect(links.first()).toContainText('Как добраться до склада')
  await links.first().getByRole('button').first().click()
  await expect(page).toHaveURL('/news/43')
})
