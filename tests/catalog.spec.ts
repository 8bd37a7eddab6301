import { answered, choose, expect, readTo, test } from './journey'

test('a prize is found, put into the cart and ordered; a refused order', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Каталог призов')
  const prize = (name: string) =>
    portal.world.catalog.prizes.find(({ title }) => title.includes(name))!
  const mug = await readTo(page.getByRole('article'), 'Термокружка')
  prize('Термокружка').isWithdrawn = true
  await mug.getByRole('button', { name: 'Добавить' }).click()
  await expect(page.getByText('Не найдено')).toBeVisible()
  await expect(mug).toBeHidden()

  await page.getByRole('tab', { name: 'Впечатления' }).click()
  await expect(page).toHaveURL(/category=4/)
  const cinema = page.getByRole('tabpanel').last().locator('article', { hasText: 'Билеты в кино' })
  await expect(cinema).toBeInViewport({ ratio: 1 })
  const adding = portal.delay('POST /api/v1/catalog/*', 60_000)
  await cinema.getByRole('button', { name: 'Добавить' }).click()
  // Tapped again while the portal is slow, the button doesn't open the card under it.
  const button = cinema.getByRole('button')
  await expect(button).toHaveAttribute('aria-busy')
  await button.tap({ force: true })
  adding()
  await expect(cinema.getByRole('button', { name: 'В корзине' })).toBeVisible()

  // The last piece is sold to another person.
  const workshop = page.getByRole('tabpanel').last().locator('article', { hasText: 'керамике' })
  prize('керамике').quantity = 0
  await workshop.getByRole('button', { name: 'Добавить' }).click()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(workshop.getByText('Нет в наличии')).toBeVisible()

  prize('полотенец').isWithdrawn = true
  await page.getByRole('link', { name: 'Корзина: 2' }).click()
  const line = page.locator('.qv-catalog-cart-item', { hasText: 'Билеты в кино' })
  await line.getByRole('button', { name: /^Больше/ }).click()
  await line.getByRole('button', { name: /^Больше/ }).click()
  await expect(line).toContainText('3 x 80')
  await expect(page.getByText('Итого')).toContainText('330')

  const order = page.getByRole('button', { name: 'Оформить заказ' })
  await expect(order).toBeDisabled()
  const towels = page.locator('.qv-catalog-cart-item', { hasText: 'полотенец' })
  // Other people buy most of the tickets meanwhile.
  const tickets = prize('Билеты в кино')
  const inCarts = () => [...portal.world.catalog.carts.values()].flat()
  await expect.poll(() => inCarts().find((one) => one.prize === tickets.id)?.count).toBe(3)
  tickets.quantity = 1
  // A tap counts also while a tooltip tells why the button is disabled.
  await order.tap({ force: true })
  await expect(page.locator('.qv-tip')).toBeVisible()
  await towels.getByRole('button', { name: 'Удалить' }).tap()
  await expect(line).toContainText('Изменилось количество')
  await line.getByRole('button', { name: /^Меньше/ }).click()
  await expect(line).toContainText('1 x 80')
  const restore = portal.fail('POST /api/v1/catalog/cart', 403, { message: 'Заказы закрыты' })
  // The cart is loaded again.
  const isRead = page
    .waitForResponse((answer) => answer.status() === 403)
    .then(() => answered(page, /catalog\/cart$/))
  await order.click()
  await expect(page.getByText('Заказы закрыты')).toBeVisible()
  await isRead
  await expect(line).toBeVisible()
  restore()
  // An order isn't sent at a price that was raised while the cart was open.
  const { orders } = portal.world.catalog
  const before = orders.length
  prize('Билеты в кино').price = 90
  await order.click()
  await expect(page.getByText('Корзина изменилась')).toBeVisible()
  await expect(page.getByText('Итого')).toContainText('90')
  expect(orders).toHaveLength(before)
  // The user leaves the cart while it is ordered, and comes back.
  const answer = portal.delay('POST /api/v1/catalog/cart', 60_000)
  await order.click()
  await answer.received
  await page.getByRole('button', { name: 'Назад' }).click()
  await page.getByRole('link', { name: 'Корзина: 1' }).click()
  await expect(line).toBeVisible()
  answer()
  await expect(page.getByText(/спишется 90 баллов\./)).toBeVisible()
  await page.getByRole('button', { name: 'Вернуться в каталог' }).click()
  await expect(page).toHaveURL(/catalog\?category=4/)
  await page.getByRole('link', { name: 'История заказов' }).click()
  await expect(page.getByText('Новый заказ')).toBeVisible()
  // The catalogue was opened only once.
  await page.goBack()
  await expect(page).toHaveURL(/catalog\?category=4/)
  await page.goBack()
  await expect(page).toHaveURL('/')
})

test('a page that was left for good isn’t shown by "back"', async ({ page, signIn }) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Каталог призов')
  await page.getByRole('article').first().getByRole('link').first().click()
  await expect(page).toHaveURL(/catalog\/\d+/)
  await page.getByRole('link', { name: /^Корзина/ }).click()
  await page.getByRole('button', { name: 'Очистить' }).click()
  await page.getByRole('button', { name: 'Вернуться в каталог' }).click()
  await expect(page).toHaveURL('/catalog')
  await page.goBack()
  await expect(page).toHaveURL('/')
})
