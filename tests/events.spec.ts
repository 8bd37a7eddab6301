import { expect, finger, open, readTo, test } from './journey'

test('a user registers for an event after a refusal, cancels offline and filters the own events', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/events')
  const title = 'Мастер-класс «Праздничная упаковка»'
  const event = portal.world.events.items.find((item) => item.title === title)!
  event.size = 13
  await (await readTo(page.getByRole('listitem'), title)).getByRole('link', { name: title }).click()
  await expect(page.getByText('Осталось 7 мест')).toBeVisible()
  // After a refusal the number of places is updated.
  event.size = 12
  const signUp = page.getByRole('button', { name: 'Записаться' })
  const restore = portal.fail('POST /api/v1/event/*', 400, { message: 'Мест больше нет' })
  await signUp.click()
  await expect(page.getByText('Мест больше нет')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  restore()
  await expect(page.getByText('Осталось 6 мест')).toBeVisible()
  // The second tap of a double tap must not cancel the registration.
  const { x, y } = (await signUp.boundingBox())!
  const tap = await finger(page)
  await tap(x + 40, y + 20)
  await expect(page.getByText('Я иду')).toBeVisible()
  await tap(x + 40, y + 20, 0.15)
  await expect(page.getByText('Осталось 5 мест')).toBeVisible()
  expect(portal.requests.map(({ path }) => path).join()).not.toContain('signDown')

  await setOnline(false)
  await page.getByRole('button', { name: 'Отменить запись' }).click()
  await expect(page.getByRole('button', { name: /Отправится/ })).toBeDisabled()
  await setOnline(true)
  await expect(signUp).toBeVisible()
  // The user has registered on another phone: the portal refuses another registration.
  event.requests.set(1, 'registration_accepted')
  await signUp.click()
  await expect(page.getByText('Я иду')).toBeVisible()

  await page.goBack()
  await page.getByRole('button', { name: 'Все мероприятия, Мои мероприятия' }).click()
  await page.getByText('Мои мероприятия', { exact: true }).click()
  await expect(page.getByRole('link', { name: 'Мастерская наставников' })).toBeHidden()
  await page.getByRole('link', { name: title }).click()
  await page.getByRole('button', { name: 'Отменить запись' }).click()
  await expect(signUp).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('link', { name: 'Итоги месяца' })).toBeVisible()
  await expect(page.getByRole('link', { name: title })).toBeHidden()
})

test('a user joins a meeting by a personal link', async ({ page, signIn, portal, phone }) => {
  await open(page, signIn, '/events')
  await (await readTo(page.getByRole('listitem'), 'Итоги месяца')).getByRole('link').click()
  const join = page.getByRole('button', { name: 'Присоединиться' })
  // The list has such buttons, too: wait until it has disappeared.
  await expect(join).toHaveCount(1)
  const noRoom = { result: false, message: 'Комната не создана' }
  const restore = portal.fail('GET /api/v1/livedigital/*', 400, noRoom)
  await join.click()
  const failure = page.getByText('Что-то пошло не так')
  await expect(failure).toBeVisible()
  restore()
  await join.click()
  await expect(failure).toBeHidden()
  await expect
    .poll(async () => String((await phone.calls('Browser.open')).at(-1)?.url))
    .toContain('https://meet.example')
})
