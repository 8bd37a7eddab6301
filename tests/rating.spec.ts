import { choose, expect, test } from './journey'

test('ratings have their own modes and lead to profiles', async ({ page, signIn, portal }) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Рейтинг')
  await expect(page).toHaveURL(/\/rating\/score$/)
  const places = page.locator('.qv-rating-list-item:visible')
  await expect(places.filter({ hasText: 'Анна Соколова' })).toBeVisible()

  await page.getByRole('button', { name: 'Мой отдел' }).click()
  await expect(places.filter({ hasText: 'Айгуль Асанова' })).toBeHidden()
  await page.getByRole('tab', { name: 'Баллы за обучение' }).press('ArrowRight')
  await expect(page).toHaveURL(/\/rating\/karma$/)
  await expect(page.getByRole('tab', { name: 'Карма' })).toBeFocused()
  const mode = page
    .locator('[role=tabpanel]:not([inert])')
    .getByRole('button', { name: 'Мой отдел' })
  await expect(mode).toHaveCount(0)
  const request = () => portal.requests.find(({ query }) => query.get('type') === 'karma')
  await expect.poll(request).toBeDefined()
  expect(request()!.query.get('mode')).not.toBe('department')
  // The mode of the first rating doesn't apply here.
  const year = page.locator('[role=tabpanel]:not([inert])').getByRole('button', { name: 'За год' })
  await expect(year).toHaveAttribute('aria-pressed', 'true')

  // The first rating keeps its own mode.
  await page.getByRole('tab', { name: 'Баллы за обучение' }).click()
  await expect(mode).toHaveAttribute('aria-pressed', 'true')

  // On the next visit the tabs work before they are reloaded.
  await page.goBack()
  const answer = portal.delay('GET /api/v1/rating', 60_000)
  await choose(page, 'Рейтинг')
  await mode.click()
  answer()
  await expect(places.filter({ hasText: 'Анна Соколова' })).toBeVisible()
  await expect(mode).toHaveAttribute('aria-pressed', 'true')
})

test('returning to a rating keeps the scroll position', async ({ page, signIn }) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Рейтинг')
  const rows = page.locator('.qv-rating-list-item:visible')
  const colleague = rows.filter({ hasText: 'Артём Зайцев' })
  await expect(async () => {
    await rows.last().scrollIntoViewIfNeeded()
    await expect(colleague).toBeVisible({ timeout: 500 })
  }).toPass()
  await colleague.click()
  await expect(page).toHaveURL(/\/profile\/user\/19$/)
  await page.goBack()
  await expect(colleague).toBeInViewport()
})

test('efficiency: a custom period is saved, applied and refused', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page.getByText('Новые посты')).toBeVisible()
  await page.goto('/efficiency')
  await page.getByRole('button', { name: 'Год' }).click()
  await expect(page.getByText('22 080 000 ₽')).toBeVisible()

  await page.getByRole('button', { name: 'Период', exact: true }).click()
  const saved = page.getByRole('dialog').getByRole('button', { name: /^С \d/ })
  await saved.first().click()
  const restore = portal.fail('POST /api/v1/user/*/efficiency/periods*', 403, { message: 'Нельзя' })
  await page.getByRole('button', { name: 'Сохранить период' }).click()
  await expect(page.getByText('Нельзя')).toBeVisible()
  await expect(saved).toHaveCount(2)
  restore()
  await page
    .getByRole('button', { name: /^Удалить С/ })
    .last()
    .click()
  await expect(saved).toHaveCount(1)
  await page.getByRole('button', { name: 'Применить' }).click()
  const chosen = page.getByRole('button', { name: /^\d\d\.\d\d\.\d{4} - / })
  await expect(chosen).toBeVisible()
  await expect
    .poll(() => portal.requests.map(({ path }) => path).join('\n'))
    .toMatch(/efficiency\/\d\d\.\d\d\.\d{4}-\d\d\.\d\d\.\d{4}$/m)
  await page.getByRole('button', { name: 'Поиск' }).click()
  await expect(page).toHaveURL(/search/)
  await page.goBack()
  await expect(chosen).toHaveAttribute('aria-pressed', 'true')
})
