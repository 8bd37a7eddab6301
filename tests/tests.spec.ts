import type { Page } from '@playwright/test'
import { expect, open, readTo, test } from './journey'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('a user passes a test of a plan with all types of questions; a failed answer is kept', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/tests')
  await page.getByRole('tab', { name: 'Управление сменой' }).click()
  await expect(page.locator('[role=tabpanel]:not([inert])').getByText('07:00-10:00')).toBeVisible()
  await page.goto('/test/51?contextType=plan&contextId=12')
  await expect(button(page, 'Начать тест')).toBeVisible()
  await setOnline(false)
  await button(page, 'Начать тест').click()
  await expect(page.getByRole('heading', { name: 'Нет соединения' })).toBeVisible()
  await setOnline(true)

  const next = button(page, 'Следующий вопрос')
  await expect(next).toBeDisabled()
  await page.getByText('Извинюсь и предложу').click()
  const restore = portal.fail('POST /api/v1/test/51/pass', 502)
  await next.click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  await page.reload()
  await expect(page.getByRole('radio', { name: /Извинюсь/ })).toBeChecked()
  restore()
  await next.dblclick()

  await expect(page.getByText('Вопрос 2 из 6')).toBeVisible()
  for (const text of ['Спасибо, что сказали', 'Понимаю', 'Давайте посмотрим вместе']) {
    await page.getByText(text).click()
  }
  await next.click()
  await page.getByText('Высокое, среднее, низкое').click()
  await next.click()

  // The initial order is 2, 3, 1: move the last one to the top.
  const handles = page.getByRole('button', { name: 'Переместить' })
  await expect(handles).toHaveCount(3)
  await handles.last().focus()
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('ArrowUp')
  await expect(page.getByText('Место 1 из 3')).toBeAttached()
  await next.click()

  await expect(handles).toHaveCount(4)
  const from = (await handles.last().boundingBox())!
  const to = (await handles.first().boundingBox())!
  await page.mouse.move(from.x + 20, from.y + 20)
  await page.mouse.down()
  await page.mouse.move(to.x + 20, to.y + 20, { steps: 12 })
  await page.mouse.up()
  await next.click()

  await page.getByPlaceholder('Напишите что-нибудь').fill('14')
  await button(page, 'Завершить').click()
  await expect(page.getByRole('heading', { name: 'Тест пройден +60' })).toBeVisible()
  const answers = portal.requests.filter(
    ({ method, path }) => method === 'POST' && path === '/api/v1/test/51/pass',
  )
  expect(answers).toHaveLength(7)
  expect(answers.at(-1)!.query.get('contextId')).toBe('12')
  expect(JSON.parse(String(answers.at(-1)!.body))).toEqual({
    1: [2],
    2: [1, 3, 5],
    3: [2],
    4: [1, 2, 3],
    5: [1, 2, 3, 4],
    6: '14',
  })

  await button(page, 'История ответов').click()
  await page.getByText('Сколько дней есть у покупателя').click()
  await expect(page.getByText('Комментарий администратора')).toBeVisible()
  await page.getByRole('button', { name: /Пожарная безопасность/ }).click()
  await expect(page).toHaveURL('/test/52?contextType=plan&contextId=12')
  // "Back" skips the questions and the result.
  await page.goBack()
  await expect(page).toHaveURL('/test/51?contextType=plan&contextId=12')
  await expect(page.getByRole('heading', { name: 'Тест пройден +60' })).toBeHidden()
})

test('a test with a time limit reminds a user who leaves, and sends the answer when the time is up', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await page.clock.install()
  await open(page, signIn, '/tests')
  const row = await readTo(page.getByRole('listitem'), 'Пожарная безопасность')
  await row.getByRole('link', { name: 'Пожарная безопасность', exact: true }).click()
  await button(page, 'Начать тест').click()
  await page.getByText('Найду, откуда дым').click()
  await page.goBack()
  await page.clock.runFor(1500)
  const warning = page.getByRole('dialog', { name: /время идёт/ })
  await expect(warning).toBeVisible()
  await warning.getByRole('button', { name: 'Продолжить тест' }).click()
  await expect(warning).toBeHidden()
  await expect(page.getByRole('radio', { name: 'Найду, откуда дым' })).toBeChecked()

  // By the portal's clock there is still time: the next question opens. A failed answer is sent again.
  const restore = portal.fail('POST /api/v1/test/52/pass', 504)
  await page.clock.fastForward(595_000)
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  restore()
  await page.clock.runFor(3000)
  await expect(page.getByText('Вопрос 2 из 3')).toBeVisible()
  const attempt = portal.world.tests.attempts.get('1:52')!.at(-1)!
  expect(attempt.answers).toEqual({ 1: [1] })

  attempt.started -= 600_000
  await page.clock.fastForward(601_000)
  await expect(page.getByText('История ответов')).toBeVisible()
  await button(page, 'Пройти тест ещё раз').click()

  // On other pages a window announces the end and leads to the result.
  await expect(page.getByText('Вопрос 1 из 3')).toBeVisible()
  await page.goBack()
  await page.clock.runFor(1500)
  await expect(warning).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(warning).toBeHidden()
  portal.world.tests.attempts.get('1:52')!.at(-1)!.started -= 600_000
  await page.clock.fastForward(600_000)
  await page.getByRole('dialog', { name: 'Время вышло' }).getByText('К результатам').click()
  await expect(page.getByText('История ответов')).toBeVisible()
  const starts = () =>
    portal.requests.filter(
      ({ method, path }) => method === 'GET' && path === '/api/v1/test/52/pass',
    ).length
  expect(starts()).toBe(3)

  // The time also runs for a user who leaves before the first question has loaded.
  const answer = portal.delay('GET /api/v1/test/52/pass', 60_000)
  await button(page, 'Пройти тест ещё раз').click()
  await expect.poll(starts).toBe(4)
  await phone.openLink('http://localhost:8200/study/lessons')
  await expect(page).toHaveURL(/lessons/)
  answer()
  await expect(async () => {
    await page.clock.runFor(500)
    await expect(warning).toBeVisible({ timeout: 300 })
  }).toPass()
})

test('the button for the next attempt is enabled when the pause is over', async ({
  page,
  signIn,
  portal,
}) => {
  // The last attempt ended five hours before the first request.
  const item = portal.world.tests.items.find(({ title }) => title === 'Трудный покупатель')!
  item.pause = 5 * 3600 + 5
  await open(page, signIn, `/test/${item.id}`)
  await expect(page.getByRole('button', { name: 'Начать тест' })).toBeEnabled({ timeout: 20_000 })

  // Without an attempt left, no next attempt is announced.
  Object.assign(item, { pause: 24 * 3600, attemptsTotal: 1 })
  await page.reload()
  await expect(page.getByText('Попытки закончились')).toBeVisible()
  await expect(page.getByText('Следующая попытка')).toBeHidden()
})

test('after a restart a running test is continued; a finished one isn’t started again', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/test/52')
  await button(page, 'Начать тест').click()
  await page.getByText('Найду, откуда дым').click()
  await page.goto('/')
  const warning = page.getByRole('dialog', { name: /время идёт/ })
  await warning.getByRole('button', { name: 'Продолжить тест' }).click()
  const chosen = page.getByRole('radio', { name: 'Найду, откуда дым' })
  await expect(chosen).toBeChecked()
  // Offline the question shows with its answer.
  await setOnline(false)
  await page.reload()
  await expect(chosen).toBeChecked()
  await setOnline(true)
  await button(page, 'Следующий вопрос').click()
  await expect(page.getByText('Вопрос 2 из 3')).toBeVisible()
  const attempts = portal.world.tests.attempts.get('1:52')!
  // The portal has received the last answer, the app has not received the result.
  attempts[0]!.finished = Date.now()
  await page.reload()
  await expect(page).toHaveURL('/test/52')
  await expect(page.getByText('Предыдущие попытки')).toBeVisible()
  expect(attempts).toHaveLength(1)
})
