import { expect, open, press, test } from './journey'

test('a plan leads through its lessons and shows the progress', async ({
  page,
  signIn,
  phone,
  setOnline,
}) => {
  await open(page, signIn, '/plan')
  await page.getByRole('link', { name: 'Первые сто дней в «Тёплом береге»' }).click()
  await expect(page.getByRole('button', { name: 'Продолжить обучение' })).toBeVisible()
  // Waits until the list has left, which shows the same progress.
  await expect(page.getByText('22%')).toHaveCount(1)

  await page.getByRole('button', { name: 'Возврат без обид' }).click()
  await expect(page.getByRole('alertdialog', { name: 'Пока недоступно' })).toContainText(
    'предыдущий',
  )
  await page.getByRole('button', { name: 'Понятно' }).click()
  await page.getByRole('button', { name: 'Как провести планёрку за десять минут' }).click()
  await expect(page.getByRole('alertdialog')).toContainText(/Материал откроется\s*\d+ [а-я]+\./)
  await page.getByRole('button', { name: 'Понятно' }).click()

  await page.getByRole('button', { name: 'Продолжить обучение' }).click()
  await expect(page.getByRole('heading', { name: 'Как рассказать о товаре' })).toBeVisible()
  const next = page.getByRole('button', { name: /Следующий материал/ })
  await next.click()
  await expect(page.getByRole('alertdialog', { name: 'Пока недоступно' })).toBeVisible()
  await page.getByRole('button', { name: 'Понятно' }).click()

  await page.getByText('С вопроса, для какого дома вещь').click()
  await setOnline(false)
  await page.getByRole('button', { name: 'Ответить' }).click()
  await expect(page.getByText(/Данные отправятся позже/)).toBeVisible()
  await setOnline(true)
  await expect(page.getByText('Правильный ответ!')).toBeVisible()
  // A queued answer unlocks the next lesson, too.
  await expect(next).not.toHaveClass(/locked/)
  await expect(async () => {
    await next.click()
    await expect(page.getByRole('heading', { name: 'Возврат без обид' })).toBeVisible({
      timeout: 1000,
    })
  }).toPass()

  await page.goBack()
  await expect(page.getByRole('heading', { name: /^Первые сто дней/ })).toBeVisible()
  await expect(page.getByText('44%')).toBeVisible()

  // Opened from the list of lessons, the same lesson doesn't belong to a plan.
  await page.getByRole('link', { name: 'Возврат без обид' }).click()
  await expect(next).toBeVisible()
  await phone.openLink('http://localhost:8200/study/lessons')
  await page.getByRole('link', { name: 'Возврат без обид', exact: true }).click()
  await expect(page.getByText('Правило одной истории')).toBeVisible()
  await expect(next).toBeHidden()

  // As the next step it belongs to the plan again, though it was open without it just before.
  await phone.openLink('http://localhost:8200/study/plans/plan/216')
  await page.getByRole('link', { name: 'Как рассказать о товаре' }).click()
  await next.click()
  await expect(page.getByText('Правило одной истории')).toBeVisible()
  await expect(page).toHaveURL(/contextId=216/)
})

test('after a course or a dialogue the next step of a plan opens at once', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  const { lessons, studyPlans, dialogs } = portal.world
  const lesson = lessons.find(({ question, scorm }) => question && scorm)!
  lesson.passed.add(1)
  dialogs.dialogs.find(({ id }) => id === 37)!.steps.splice(0, 1)
  studyPlans.items[1]!.materials = [
    { type: 'lesson', id: lesson.id },
    { type: 'dialog', id: '37' },
    { type: 'lesson', id: lessons[2]!.id },
  ]
  await open(page, signIn, '/plan/217')
  await press(page, 'Начать обучение')
  const next = page.getByRole('button', { name: /Следующий материал/ })
  await expect(next).toHaveClass(/locked/)
  await press(page, 'Начать')
  lesson.scorm!.status = 'completed'
  await phone.closeBrowser()
  await expect(next).not.toHaveClass(/locked/)
  await next.click()

  await press(page, 'Начать диалог')
  await press(page, 'Начать диалог')
  await press(page, 'Выбрать ответ')
  await press(page, 'Хорошо, держи меня в курсе.')
  await press(page, 'Ответить')
  await press(page, 'Завершить диалог')
  await expect(page.getByText('Диалог пройден!')).toBeVisible()
  await press(page, 'Назад')
  await next.click()
  await expect(page.getByRole('heading', { name: lessons[2]!.title })).toBeVisible()
})

test('a plan marks materials whose module is closed', async ({ page, signIn, portal }) => {
  portal.fail('GET /api/v1/modules', 200, { items: [{ name: 'plan', disabled: false }] })
  await open(page, signIn, '/plan/216')
  await expect(page.getByText('обратитесь к администратору').first()).toBeVisible()
  await expect(page.getByRole('button', { name: 'Продолжить обучение' })).toBeDisabled()
})

test('rewards are updated with the plan; an opened plan stays readable offline', async ({
  page,
  signIn,
  portal,
  phone,
  setOnline,
}) => {
  await open(page, signIn, '/plan')
  const plan = page.getByRole('link', { name: 'Первые сто дней в «Тёплом береге»' })
  await plan.click()
  await page.getByRole('button', { name: 'Описание и награды' }).click()
  const rewards = page.getByRole('dialog', { name: 'Описание и награды' })
  await expect(rewards).toContainText('+150 баллов')
  await rewards.getByRole('button', { name: 'Показать +2' }).click()
  await expect(rewards.getByRole('button', { name: 'Свернуть' })).toBeVisible()
  await phone.pressBack()
  await expect(rewards).toBeHidden()

  portal.world.studyPlans.items[0]!.rewards = {}
  await phone.pressBack()
  await plan.click()
  await expect(page.getByRole('button', { name: 'Описание', exact: true })).toBeVisible()

  await phone.pressBack()
  await setOnline(false)
  await plan.click()
  await expect(page.getByText('Разговор с покупателем')).toBeVisible()
})

test('a page of the website builder follows its own links and back, and its scripts are isolated', async ({
  page,
  signIn,
}) => {
  await open(page, signIn, '/tilda/dunes')
  const frame = page.frameLocator('#tildaFrame')
  await frame.getByRole('link', { name: 'План магазина' }).click()
  await expect(frame.getByRole('link')).toHaveCount(0)
  await page.evaluate(() => history.back())
  await frame.getByRole('link', { name: 'Цены' }).click()
  await expect(frame.getByRole('heading', { name: 'Цены для своих' })).toBeInViewport()
  const reached = await frame.locator('body').evaluate(() => {
    try {
      return Boolean(window.top?.document)
    } catch {
      return false
    }
  })
  expect(reached).toBe(false)
})
