import { answered, expect, test } from './journey'

test('answers to polls given offline are sent after a restart, in the order of choosing', async ({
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
  /** Opens the poll about tea, whose number depends on the portal's order. */
  const openTeaPoll = () => {
    const numbers = page.getByRole('dialog').getByRole('tab')
    let next = 0
    return expect(async () => {
      await numbers.nth(next++ % 3).click()
      await expect(tea).toBeInViewport({ timeout: 1000 })
    }).toPass()
  }
  await openTeaPoll()
  const reply = page.getByRole('button', { name: 'Ответить' })
  await expect(reply).toBeDisabled()
  await tea.click()
  // After the restart the window opens before the polls are loaded.
  await setOnline(false)
  await page.reload()
  await tile.click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await setOnline(true)
  await openTeaPoll()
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

test('the question of the day gives points for a right answer and shows the time until the next', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  const tile = page.getByRole('button', { name: 'Вопрос дня' })
  await tile.click()
  await page.getByText('Верблюжью шерсть').click()
  const reply = page.getByRole('button', { name: 'Ответить' })
  await expect(reply).toBeEnabled()
  // An option that the portal removes isn't sent.
  portal.world.dayQuestion.question!.answers.pop()
  await page.reload()
  await tile.click()
  await expect(page.getByText('Верблюжью шерсть')).toBeHidden()
  await expect(reply).toBeDisabled()
  await page.getByText('Хлопок крупной вязки').click()
  await page.getByText('Мериносовую шерсть').click()
  const restore = portal.fail('POST /api/v1/dayquestion/answer', 502)
  await reply.click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  restore()
  // The portal accepts one answer a day. It receives this one, only its own answer is lost.
  portal.loseAnswer('POST /api/v1/dayquestion/answer')
  await reply.click()
  await expect(page.getByText('+5 баллов')).toBeVisible()
  const storedKeys = () => page.evaluate(() => Object.keys(localStorage).join())
  expect(await storedKeys()).not.toContain('day-question')
  await page.getByRole('button', { name: /^Следующий вопрос через/ }).click()
  await expect(page.getByRole('button', { name: /Вопрос дня, 7 ч/ })).toBeVisible()
})

test('a queued answer to the question of the day doesn’t count for the next question', async ({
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
  // Back online, but the portal fails.
  const restore = portal.fail('POST /api/v1/dayquestion/answer', 502)
  await setOnline(true)
  const isSent = () => portal.requests.some(({ path }) => path.endsWith('/dayquestion/answer'))
  await expect.poll(isSent).toBe(true)
  await setOnline(false)
  restore()
  const { dayQuestion } = portal.world
  dayQuestion.question = { ...dayQuestion.question!, text: 'Сколько ламп в витрине?' }
  await setOnline(true)
  await expect(page.getByText(/плед, который не колется.+: Вопрос дня сменился/)).toBeVisible()
  expect(dayQuestion.given.size).toBe(0)
})

test('the happiness poll continues after an interruption; the next one opens from home or by a push', async ({
  page,
  signIn,
  portal,
  phone,
  setOnline,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('button', { name: 'Голосования' })).toBeVisible()
  // The poll also loads if the app was started offline.
  const countRequests = () =>
    portal.requests.filter(({ path }) => path.includes('happiness')).length
  await setOnline(false)
  const before = countRequests()
  await page.reload()
  await expect.poll(countRequests).toBeGreaterThan(before)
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
  // The app is restarted while the user is writing.
  await page.reload()
  await page.getByRole('button', { name: 'Продолжить' }).click()
  await expect(page.getByRole('textbox')).toHaveValue('За тёплый чай')
  await next.click()
  await page.getByRole('button', { name: 'Отлично, буду ждать' }).click()
  const storedKeys = () => page.evaluate(() => Object.keys(localStorage).join())
  await expect.poll(storedKeys).not.toContain('happiness')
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

test('a survey opened by a push is restored with its answers after a restart', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  const npsUrl = 'https://school.bereg.ru/nps/7'
  const tapPush = () =>
    phone.tapPush({ event: 'nps/openTask', data: JSON.stringify({ npsUrl, taskId: 5 }) })
  await tapPush()
  await expect(page).toHaveURL('/task/5')
  const question = page.getByRole('dialog').locator('[role=tabpanel]:not([inert])')
  await expect(question).toContainText('посоветуете это мероприятие')
  // Another push closes it before the first answer.
  const data = JSON.stringify({ entity: { type: 'news/news', id: 7 }, commentId: 12 })
  await phone.tapPush({ event: 'comment/post', data })
  await expect(page.getByRole('dialog', { name: /комментари/ })).toBeVisible()
  await page.reload()
  await expect(question).toContainText('посоветуете это мероприятие')
  await question.getByRole('slider').press('ArrowRight')
  await question.getByRole('textbox').fill('Было тепло')
  // The user taps the push again while the app reopens the survey by itself: it opens once.
  const answer = portal.delay('GET /nps/7', 60_000)
  await page.reload()
  await answer.received
  await tapPush()
  answer()
  await expect(question).toContainText('Насколько полезным')

  await question.getByRole('slider').press('ArrowRight')
  await page.getByRole('button', { name: 'Далее' }).click()
  await expect(question).toContainText('Насколько удобно')
  await question.getByRole('slider').press('ArrowRight')
  portal.loseAnswer('POST /nps/7')
  const reply = portal.delay('POST /nps/7', 60_000)
  await page.getByRole('button', { name: 'Ответить' }).click()
  await reply.received
  // The survey is left and opened again before the portal has the answers.
  const survey = answered(page, /\/nps\/7$/)
  await tapPush()
  await survey
  await expect(question).toContainText('посоветуете это мероприятие')
  reply()
  await expect(page.getByText('Спасибо за отзыв!')).toBeVisible()
  const [given] = portal.world.nps.ratings.values()
  expect(given!.get(0)).toEqual({ value: 1, comment: 'Было тепло' })
})

test('the windows of home show that they load, not that there is nothing to answer', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('button', { name: 'Новое Голосования' })).toBeVisible()
  // After a restart home shows at once from stored data.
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
