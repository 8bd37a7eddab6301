import { expect } from './journey'
import { test } from './kit'

test('a long select keeps its search field and button in view', async ({ page, openKit }) => {
  await openKit('selects')
  const shops = page.getByRole('combobox', { name: 'Магазины' })
  await shops.click()
  await page.getByRole('option', { name: 'Магазин № 60' }).click()
  await expect(page.getByRole('search')).toBeInViewport({ ratio: 1 })
  const apply = page.getByRole('button', { name: 'Применить' })
  await expect(apply).toBeInViewport({ ratio: 1 })
  await apply.click()
  await expect(shops).toHaveText('Магазины • 1')
})
