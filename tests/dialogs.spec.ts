import { choose, expect, open, press, test } from './journey'

test('a user leaves a dialogue, continues it despite failures and gets the result', async ({
  page,
  signIn,
  portal,
}) => {
  const started = () => portal.requests.filter(({ path }) => path.endsWith('/36/start')).length
  await page.goto('/')
  await signIn()
  await choose(page, 'Диалоги')
  await page.getByText('Покупательница возвращает плед').first().click()
  await press(page, 'Начать диалог')
  await expect(page).toHaveURL('/dialog/36/start')
  await press(page, 'Начать диалог')
  await expect(page.getByText('Верните деньги.')).toBeVisible()

  await press(page, 'Назад')
  await expect(page.getByText('У вас ещё 2 попытки')).toBeVisible()
  await press(page, 'Начать диалог')
  await press(page, 'Продолжить диалог')
  await expect(page.getByText('Верните деньги.')).toBeVisible()
  expect(started()).toBe(1)

  const restore = portal.disconnect('POST /api/v1/dialog/36/progress')
  const reply = async (text: string) => {
    await press(page, 'Выбрать ответ')
    await page.getByRole('button', { name: text }).click()
    await press(page, 'Ответить')
  }
  await reply('Давайте вместе посмотрим')
  await expect(page.getByText(/Что-то пошло не так|Попробуйте/).first()).toBeVisible()
  restore()
  await press(page, 'Ответить')
  // Three slides come before the next reply.
  await expect(page.getByText('1 / 3')).toBeVisible()
  const slides = page.getByRole('dialog')
  await expect(slides.getByRole('button', { name: 'Продолжить диалог' })).toBeHidden()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  const restoreNext = portal.fail('POST /api/v1/dialog/36/progress', 504)
  await press(page, 'Завершить')
  await expect(page.getByText('Что-то пошло не так').last()).toBeVisible()
  restoreNext()
  await press(page, 'Продолжить диалог')
  await expect(page.getByRole('button', { name: 'Выбрать ответ' })).toBeVisible()
  // The portal receives the reply, only its answer is lost.
  portal.loseAnswer('POST /api/v1/dialog/36/progress', { times: 1 })
  await reply('Мы обменяем плед')
  await expect(page.getByText('без споров!')).toBeVisible()
  await reply('Рады помочь')
  await press(page, 'Завершить диалог')
  await expect(page.getByText('Диалог пройден!')).toBeVisible()
  await expect(page.getByText('+ 15 баллов')).toBeVisible()
  expect(portal.requests.some(({ path }) => path.includes('/dialog/result/'))).toBe(false)
  await press(page, 'История')
  await expect(page.getByText('Верните деньги.')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('listitem').getByLabel('Пройдено')).toHaveCount(1)
})

test('a slow or unanswered start uses only one attempt', async ({ page, signIn, portal }) => {
  const attempts = () => portal.world.dialogs.attempts.map(({ dialog }) => dialog)
  await open(page, signIn, '/dialog/36/start')
  const answer = portal.delay('POST /api/v1/dialog/36/start', 60_000)
  await press(page, 'Начать диалог')
  await press(page, 'Назад')
  await press(page, 'Начать диалог')
  await expect(page).toHaveURL('/dialog/36/start')
  answer()
  await press(page, 'Продолжить диалог')
  await expect(page.getByText('Верните деньги.')).toBeVisible()
  expect(attempts()).toEqual([36])

  await page.goto('/dialog/37/start')
  portal.loseAnswer('POST /api/v1/dialog/37/start')
  await press(page, 'Начать диалог')
  await expect(page.getByText('поменяйся со мной субботой?')).toBeVisible()
  expect(attempts()).toEqual([36, 37])
})

test('a presentation before the user’s first line shows once', async ({ page, signIn, portal }) => {
  const [step] = portal.world.dialogs.dialogs.find(({ id }) => id === 37)!.steps
  Object.assign(step!, { isChoice: true, slides: ['schedule'] })
  await open(page, signIn, '/dialog/37/start')
  await press(page, 'Начать диалог')
  await press(page, 'Завершить')
  await page.getByRole('button', { name: 'Давай посмотрим в график' }).click()
  await press(page, 'Ответить')
  await expect(page.getByText('Понял. Напишу ей сейчас же.')).toBeVisible()
})

test('slides that a push or reload has closed, or kept from opening, can be opened again', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  const [step] = portal.world.dialogs.dialogs.find(({ id }) => id === 37)!.steps
  Object.assign(step!, { slides: ['schedule'] })
  const openComments = async () => {
    const data = JSON.stringify({ entity: { type: 'news/news', id: 7 }, commentId: 12 })
    await phone.tapPush({ event: 'comment/post', data })
    await expect(page.getByRole('dialog', { name: /комментари/ })).toBeVisible()
  }
  const finish = page.getByRole('button', { name: 'Завершить' })
  let load = () => {}
  const loading = new Promise<void>((resolve) => (load = resolve))
  await page.route('**/assets/photo-viewer*.js', async (route) => {
    await loading
    await route.continue()
  })
  await open(page, signIn, '/dialog/37/start')
  await press(page, 'Начать диалог')
  await expect(page.getByText('поменяйся со мной субботой?')).toBeVisible()
  await openComments()
  load()
  await phone.pressBack()
  await press(page, 'Продолжить диалог')
  await expect(finish).toBeVisible()
  await openComments()
  await expect(finish).toBeHidden()
  await phone.pressBack()
  await press(page, 'Продолжить диалог')
  const sent = () => portal.requests.filter(({ path }) => path.endsWith('/progress')).length
  expect(sent()).toBe(0)
  // A reload asks the portal for the next step, which comes without the slides.
  await page.reload()
  await press(page, 'Завершить')
  await press(page, 'Выбрать ответ')
  expect(sent()).toBe(1)
})

const attempt = (number: number, right: 'positive' | 'negative', isOver: boolean) => ({
  person: 1,
  dialog: 37,
  number,
  step: null,
  endsAt: 0,
  answers: [{ line: '', reply: '', right }],
  isOver,
})

test('reloading a finished dialogue shows the result and starts no new attempt', async ({
  page,
  signIn,
  portal,
}) => {
  const { attempts } = portal.world.dialogs
  attempts.push(attempt(1, 'positive', false))
  await open(page, signIn, '/dialog/37/start')
  await press(page, 'Продолжить диалог')
  await expect(page.getByRole('button', { name: 'Завершить диалог' })).toBeVisible()
  attempts[0]!.isOver = true
  await page.reload()
  await expect(page.getByText('Диалог пройден!')).toBeVisible()
  expect(attempts).toHaveLength(1)
})

test('reloading after a failed start doesn’t show an earlier result', async ({
  page,
  signIn,
  portal,
}) => {
  const { attempts } = portal.world.dialogs
  attempts.push(attempt(1, 'positive', true))
  await open(page, signIn, '/dialog/37/start')
  const restore = portal.disconnect('POST /api/v1/dialog/37/start')
  await press(page, 'Начать диалог')
  await expect(page.getByRole('button', { name: 'Обновить' })).toBeVisible()
  await page.reload()
  await expect(page).toHaveURL('/dialog/37/start')
  restore()
  await press(page, 'Начать диалог')
  await expect(page.getByText('поменяйся со мной субботой?')).toBeVisible()
  expect(attempts).toHaveLength(2)
})

test('a failed end of an attempt is repeated instead of showing an earlier result', async ({
  page,
  signIn,
  portal,
}) => {
  portal.world.dialogs.attempts.push(attempt(1, 'positive', true), attempt(2, 'negative', false))
  await open(page, signIn, '/dialog/37/start')
  await page.getByRole('button', { name: 'Продолжить диалог' }).click()
  const restore = portal.disconnect('GET /api/v1/dialog/37/finish')
  await page.getByRole('button', { name: 'Завершить диалог' }).click()
  const again = page.getByRole('button', { name: 'Обновить' })
  await expect(again).toBeVisible()
  await page.reload()
  await expect(again).toBeVisible()
  restore()
  await expect(page.getByText('0% — ваш результат')).toBeVisible()
  expect(portal.world.dialogs.attempts.every(({ isOver }) => isOver)).toBe(true)
})

test('a result page without a result leads to the dialogue', async ({ page, signIn, portal }) => {
  const restore = portal.fail('GET /api/v1/dialog/result/36', 500)
  await open(page, signIn, '/dialog/36/history')
  await expect(page.getByText('Ошибка 500')).toBeVisible()
  restore()
  await page.getByRole('button', { name: 'Обновить' }).click()
  await page.getByRole('button', { name: 'Перейти к диалогу' }).click()
  await expect(page).toHaveURL('/dialog/36')
})
