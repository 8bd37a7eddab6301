import { clickByMouse, expect } from './journey'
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
  // It opens at the chosen option, also on phones higher than the sheet.
  await page.setViewportSize({ width: 412, height: 915 })
  await shops.click()
  await expect(page.getByRole('option', { selected: true })).toBeInViewport()
  await expect(page.getByRole('search')).toBeInViewport({ ratio: 1 })
})

test('on tablets a select scrolls to its last option, and a tap beside it only closes it', async ({
  page,
  openKit,
}) => {
  await page.setViewportSize({ width: 1180, height: 820 })
  await openKit('selects')
  const shops = page.getByRole('combobox', { name: 'Магазины' })
  await shops.click()
  await page.getByRole('option', { name: 'Магазин № 1', exact: true }).hover()
  await page.mouse.wheel(0, 5000)
  await expect(page.getByRole('option', { name: 'Магазин № 60' })).toBeInViewport()
  await page.keyboard.press('Escape')
  const [first, last] = [page.getByRole('combobox').first(), page.getByRole('combobox').last()]
  await first.click()
  await expect(first).toHaveAttribute('aria-expanded', 'true')
  await last.tap()
  await expect(first).toHaveAttribute('aria-expanded', 'false')
  await expect(last).toHaveAttribute('aria-expanded', 'false')
  await last.click()
  await expect(last).toHaveAttribute('aria-expanded', 'true')
  // A click, also that of a screen reader, opens the next at once.
  await clickByMouse(first)
  await expect(first).toHaveAttribute('aria-expanded', 'true')
})
