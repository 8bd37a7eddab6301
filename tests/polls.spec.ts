import { expect, test } from './journey'

test('polls: what was ticked without a network goes out after a restart, in its order', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await page.goto('/')
  await signIn()
  const tile = page.getByRole('button', { name: 'Голосования' })
  await tile.click()
  const tea = page.getByText('Чёрный с чабрецом')
  /** Each portal gives it another number. */
  const turnToTea = () => {
    const numbers = page.getByRole('dialog').getByRole('tab')
    let next = 0
    return expect(async () => {
      await numbers.nth(next++ % 3).click()
      await expect(tea).toBeInViewport({ timeout: 1000 })
    }).toPass()
  }
  await turnToTea()
  const reply = page.getByRole('button', { name: 'Ответить' })
  await expect(reply).toBeDisabled()
  await tea.click()
  // The window is open again before there are polls.
  await setOnline(false)
  await page.reload()
  await tile.click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await setOnline(true)
  await turnToTea()
  await expect(page.getByRole('radio', { checked: true })).toHaveCount(1)
  await reply.click()
  await expect(page.getByText('58%')).toBeVisible()

  await page.getByRole('button', { name: 'Следующий опрос' }).click()
  await page.getByText('Просто полежим в тени').click()
  await page.getByText('Волейбол на берегу').click()
  await setOnline(false)
  await reply.click()
  await expect(page.getByRole('dialog').getByText('Данные отправятся позже')).toBeVisible()
  await expect(page.getByRole('checkbox').first()).toBeDisabled()
  await page.reload()
  await setOnline(true)
  await expect.poll(() => portal.world.polls.given.get('1:32')).toEqual([4, 2])
})

test('the question of the day: points for a right answer, then the hours until the next', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await page.getByRole('button', { name: 'Вопрос дня' }).click()
  await page.getByText('Хлопок крупной вязки').click()
  await page.getByText('Мериносовую шерсть').click()
  const restore = portal.fail('POST /api/v1/dayquestion/answer', 502)
  const reply = page.getByRole('button', { name: 'Ответить' })
  await reply.click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  restore()
  // The portal takes one answer a day; this time only its own is lost.
  portal.loseAnswer('POST /api/v1/dayquestion/answer')
  await reply.click()
  await expect(page.getByText('+5 баллов')).toBeVisible()
  const kept = () => page.evaluate(() => Object.keys(localStorage).join())
  expect(await kept()).not.toContain('day-question')
  await page.getByRole('button', { name: /^Следующий вопрос через/ }).click()
  await expect(page.getByRole('button', { name: /Вопрос дня, 7 ч/ })).toBeVisible()
})

test('an answer to the question of the day isn’t given to the next one, however late the network is back', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await page.goto('/')
  await signIn()
  await page.getByRole('button', { name: 'Вопрос дня' }).click()
  await page.getByText('Хлопок крупной вязки').click()
  await setOnline(false)
  await page.getByRole('button', { name: 'Ответить' }).click()
  await expect(page.getByRole('dialog').getByText('Данные отправятся позже')).toBeVisible()
  // In the evening the portal is away.
  const comeBack = portal.fail('POST /api/v1/dayquestion/answer', 502)
  await setOnline(true)
  const isSent = () => portal.requests.some(({ path }) => path.endsWith('/dayquestion/answer'))
  await expect.poll(isSent).toBe(true)
  await setOnline(false)
  comeBack()
  const { dayQuestion } = portal.world
  dayQuestion.question = { ...dayQuestion.question!, text: 'Сколько ламп в витрине?' }
  await setOnline(true)
  await expect(page.getByText(/плед, который не колется.+: Вопрос дня сменился/)).toBeVisible()
  expect(dayQuestion.given.size).toBe(0)
})

test('the happiness index goes on where it was left; the next poll follows on home or by a push', async ({
  page,
  signIn,
  portal,
  phone,
  setOnline,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('button', { name: 'Голосования' })).toBeVisible()
  // A start without a network asks for it in vain.
  const asked = () => portal.requests.filter(({ path }) => path.includes('happiness')).length
  await setOnline(false)
  const before = asked()
  await page.reload()
  await expect.poll(asked).toBeGreaterThan(before)
  await setOnline(true)
  await page.getByRole('button', { name: 'Пройти опрос' }).click()
  const next = page.getByRole('button', { name: 'Далее' })
  await expect(next).toBeDisabled()
  await page.getByRole('slider').focus()
  await page.keyboard.press('ArrowRight')
  await next.click()
  await page.getByText('Порядок на полках').click()
  await page.getByText('Шутки в команде').click()
  await next.click()
  await expect(page.getByText('3 из 4')).toBeVisible()
  await phone.pressBack()
  await expect
    .poll(() => portal.world.indexHappiness.given.get('1:internal'))
    .toEqual({ 7: 1, 8: [14, 13] })

  await page.getByRole('button', { name: 'Продолжить' }).click()
  await page.getByText('Вечером').click()
  await next.click()
  await page.getByRole('textbox').fill('За тёплый чай')
  // The app is ended in the middle of a sentence.
  await page.reload()
  await page.getByRole('button', { name: 'Продолжить' }).click()
  await expect(page.getByRole('textbox')).toHaveValue('За тёплый чай')
  await next.click()
  await page.getByRole('button', { name: 'Отлично, буду ждать' }).click()
  const kept = () => page.evaluate(() => Object.keys(localStorage).join())
  await expect.poll(kept).not.toContain('happiness')
  await expect(page.getByText('Расскажите, что нам улучшить')).toBeVisible()
  const sent = portal.requests.filter(
    ({ method, path }) => method === 'POST' && path.includes('happiness'),
  )
  expect(sent).toHaveLength(2)

  await phone.tapPush({ event: 'indexHappiness/open', data: JSON.stringify({ pollType: 'x' }) })
  await expect(page.getByText('Насколько важен для вас гибкий график?')).toBeVisible()
  await phone.pressBack()
  await page.locator('.qv-page').getByRole('button', { name: 'Закрыть' }).click()
  await expect(page.getByText('Расскажите, что нам улучшить')).toBeHidden()
})

test('a survey that a notification asks for comes back with what was begun', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  const npsUrl = 'https://school.bereg.ru/nps/7'
  const ask = () =>
    phone.tapPush({ event: 'nps/openTask', data: JSON.stringify({ npsUrl, taskId: 5 }) })
  await ask()
  await expect(page).toHaveURL('/task/5')
  const question = page.getByRole('dialog').locator('[role=tabpanel]:not([inert])')
  await expect(question).toContainText('посоветуете это мероприятие')
  await question.getByRole('slider').press('ArrowRight')
  await question.getByRole('textbox').fill('Было тепло')
  await page.reload()
  await expect(question).toContainText('Насколько полезным')

  await question.getByRole('slider').press('ArrowRight')
  await page.getByRole('button', { name: 'Далее' }).click()
  await expect(question).toContainText('Насколько удобно')
  await question.getByRole('slider').press('ArrowRight')
  portal.loseAnswer('POST /nps/7')
  await page.getByRole('button', { name: 'Ответить' }).click()
  await expect(page.getByText('Спасибо за отзыв!')).toBeVisible()
  const [given] = portal.world.nps.ratings.values()
  expect(given!.get(0)).toEqual({ value: 1, comment: 'Было тепло' })
})

test('home’s windows don’t say that there is nothing to answer before the portal has told', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('button', { name: 'Новое Голосования' })).toBeVisible()
  // A start shows home as it was, whenever the portal answers.
  const calls = ['GET /api/v1/dashboard_new', 'GET /api/v1/dayquestion']
  const answers = calls.map((call) => portal.delay(call, 30_000))
  await page.reload()
  const dialog = page.getByRole('dialog')
  for (const tile of ['Голосования', 'Вопрос дня']) {
    await page.getByRole('button', { name: tile }).click()
    await expect(dialog.getByLabel('Загрузка')).toBeVisible()
    await expect(dialog.getByText('пока нет')).toBeHidden()
    if (tile === 'Голосования') await dialog.getByRole('button', { name: 'Закрыть' }).click()
  }
  for (const answer of answers) answer()
  await expect(dialog.getByText('плед, который не колется')).toBeVisible()
})
