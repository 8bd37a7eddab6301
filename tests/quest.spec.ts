import { choose, expect, open, readTo, test } from './journey'

test('a student chooses an event of a stage and moves between stages', async ({
  page,
  signIn,
  portal,
}) => {
  portal.disconnect('GET /picture/cover/*')
  await open(page, signIn, '/quests')
  await page.getByText('Мастер-наставник').click()
  await expect(page).toHaveURL('/quests')
  await page.getByRole('link', { name: 'Путь наставника' }).click()

  // An icon replaces a picture that fails to load.
  const secondStage = page.getByRole('link', { name: '2 этап Первая встреча с новичком' })
  await expect(secondStage.locator('.qv-image-fallback')).toBeVisible()

  const openNext = page.getByRole('button', { name: 'Продолжить обучение' })
  await openNext.click()
  await expect(page).toHaveURL('/quest/student/176/stage/1762#element17622')
  await page.getByRole('button', { name: 'Записаться' }).click()
  // The event is on a further page of the list.
  const offered = page.getByRole('dialog').getByRole('listitem')
  const event = (await readTo(offered, /Разбор первых встреч.* Группа 3/)).getByRole('radio')
  await event.check()
  const restore = portal.fail('POST /api/v1/quest/*', 400, { message: 'Мест больше нет' })
  await page.getByRole('button', { name: 'Подтвердить' }).click()
  await expect(page.getByText('Мест больше нет')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  restore()
  await expect(event).toBeChecked()
  portal.loseAnswer('POST /api/v1/quest/*', { times: 1 })
  await page.getByRole('button', { name: 'Подтвердить' }).click()
  await expect(page.getByText('Заявка одобрена')).toBeVisible()
  await expect(page.getByText('2. 2. Разбор первых встреч')).toBeVisible()
  // Nothing to do before the event has taken place.
  await expect(openNext).toBeDisabled()

  // The mark of a locked material doesn't open it.
  await page.getByText('Задание', { exact: true }).click()
  await page.getByRole('button', { name: '1 этап' }).click()
  await expect(page.getByRole('heading', { name: 'Зачем нужен наставник' })).toBeVisible()
  await page.goBack()
  await expect(page).toHaveURL('/quest/student/176')

  // The lesson before the event also leads to its card.
  await secondStage.click()
  await page.getByRole('link', { name: '2. 1. Как провести планёрку за десять минут' }).click()
  await page.getByRole('button', { name: /Следующий материал.*Разбор первых встреч/ }).click()
  await expect(page).toHaveURL('/quest/student/176/stage/1762#element17622')
  // The stage isn't in the history twice.
  await page.goBack()
  await expect(page).toHaveURL('/quest/student/176')
})

test('a mentor finds an unchecked task, returns it with a comment and reassigns a test', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/quests?category=mentor')
  await choose(page, 'Квесты')
  await expect(page).toHaveURL('/quests')
  await page.getByRole('link', { name: 'Адаптация продавца: первые девяносто дней' }).click()
  await page.getByRole('button', { name: 'Сортировка, Фильтр' }).click()
  await page.getByText('Фильтр', { exact: true }).click()
  await page.getByText('На проверке', { exact: true }).click()
  await expect(page.getByRole('link', { name: 'Егор Мельников' })).toBeHidden()
  await page.getByRole('link', { name: 'Марина Белкина' }).click()
  await page.getByRole('button', { name: 'Проверить' }).click()

  await page.getByRole('button', { name: 'Оценить' }).click()
  await page.getByRole('button', { name: 'На доработку' }).click()
  // A tap beside the question must not drop the rating.
  await page.getByRole('alertdialog').waitFor()
  await page.mouse.click(200, 60)
  await page.getByRole('button', { name: 'Да, конечно!' }).click()
  await page.getByRole('textbox').fill('Добавьте, с какого вопроса начали')
  const restore = portal.fail('POST /api/v1/quest/mentor/*', 503)
  const submit = page.getByRole('button', { name: 'Отправить' })
  await submit.click()
  await expect(page.getByText('Не удалось отправить')).toBeVisible()
  await expect(submit).toBeEnabled()
  restore()
  await submit.click()
  await expect(page.getByText('2 комментария')).toBeVisible()
  await expect(page.getByRole('article').getByText('Добавьте, с какого')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Оценить' })).toBeHidden()

  await page.goto('/quest/mentor/181/student/12')
  await page.getByRole('button', { name: 'Проверить' }).click()
  await expect(page.getByText('1 комментарий')).toBeVisible()

  await setOnline(false)
  await page.getByRole('button', { name: 'Оценить' }).click()
  await page.getByRole('button', { name: 'Зачтено', exact: true }).click()
  await page.getByRole('button', { name: 'Нет', exact: true }).click()
  await expect(page.getByRole('button', { name: /Отправится/ })).toBeDisabled()
  await setOnline(true)
  await expect(page.getByRole('button', { name: /Оценить|Отправится/ })).toBeHidden()

  const { failed } = portal.world.quests
  const failedBefore = [...failed]
  await page.goto('/quest/mentor/181/student/23')
  const reassign = page.getByRole('button', { name: 'Назначить заново' })
  // A lost answer is no failure.
  const restoreAnswers = portal.loseAnswer('POST /api/v1/quest/mentor/*/dropTest/*')
  await reassign.click()
  await page.getByRole('button', { name: 'Отлично' }).click()
  await expect(page.getByText('2.3 Пожарная безопасность')).toBeVisible()
  await expect(reassign).toBeHidden()
  restoreAnswers()

  // Offline the row shows that the request waits, afterwards its result.
  for (const key of failedBefore) failed.add(key)
  await page.reload()
  await expect(reassign).toBeVisible()
  await setOnline(false)
  await reassign.click()
  await expect(page.getByRole('button', { name: /Отправится/ })).toBeDisabled()
  await setOnline(true)
  await expect(page.getByRole('button', { name: /Назначить|Отправится/ })).toBeHidden()
})

test('completing a stage or quest unlocks the next one', async ({ page, signIn, portal }) => {
  const quests = portal.world.quests.items
  const first = quests.find(({ title }) => title === 'Товарный знаток: свет')!
  const next = quests.find(({ after }) => after)!
  next.after = first.id
  await open(page, signIn, '/quests')
  const rows = page.getByRole('listitem')
  await expect((await readTo(rows, next.title)).getByRole('link')).toHaveCount(0)
  const card = await readTo(rows, first.title)
  first.past = 2
  await card.getByRole('link').first().click()
  await expect(page.getByText('Пройден')).toBeVisible()
  await page.goBack()
  await expect((await readTo(rows, next.title)).getByRole('link').first()).toBeVisible()

  const staged = quests.find(({ title }) => title === 'Путь наставника')!
  staged.past = 2
  await page.goto('/quest/student/176')
  await page.getByRole('link', { name: '1 этап' }).click()
  const nextStage = page.getByRole('button', { name: '2 этап' })
  await expect(nextStage).toBeDisabled()
  await page.getByRole('link', { name: /^1\. 2\./ }).click()
  await expect(page).toHaveURL(/lesson/)
  staged.past = 3
  await page.goBack()
  await expect(nextStage).toBeEnabled()
})

test('a test and a dialogue lead to the material that they have unlocked', async ({
  page,
  signIn,
  portal,
}) => {
  const { quests, tests, dialogs } = portal.world
  const quest = quests.items.find(({ title }) => title === 'Путь наставника')!
  quest.past = 0
  // A test, a dialogue, two lessons.
  const [first, second] = quest.stages
  first!.slots.unshift(first!.slots.pop()!, second!.slots.pop()!)
  tests.items.find(({ id }) => id === '51')!.questions.splice(1)
  dialogs.dialogs.find(({ id }) => id === 38)!.steps.splice(0, 3)
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click()

  await open(page, signIn, '/quest/student/176/stage/1761')
  await page.getByRole('link', { name: /^1\. 1\./ }).click()
  await press('Начать тест')
  await page.getByText('Извинюсь и предложу').click()
  await press('Завершить')
  await press(/Следующий материал.*Разговор с рассерженным клиентом/)
  await press('Начать диалог')
  await press('Начать диалог')
  await press('Выбрать ответ')
  await press('Рады помочь')
  await press('Ответить')
  await press('Завершить диалог')
  await expect(page.getByText('Диалог пройден!')).toBeVisible()
  await press('Назад')
  await press(/Следующий материал.*Добро пожаловать/)
  await press(/Следующий материал.*Кто есть кто/)
  await expect(page.getByRole('heading', { name: 'Кто есть кто' })).toBeVisible()
})

test('a stage opened at the foot of the screen scrolls into view', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 360, height: 500 })
  await open(page, signIn, '/quest/mentor/181/student/23')
  const last = page.locator('.mentor-stage').last()
  await last.getByRole('button').first().click()
  await expect(last.getByRole('listitem').first()).toBeInViewport()
})

test('the buttons that appear with a chosen event don’t cover it', async ({ page, signIn }) => {
  await open(page, signIn, '/quest/student/176/stage/1762')
  await page.getByRole('button', { name: 'Записаться' }).click()
  const event = page.getByRole('dialog').getByRole('listitem').nth(6)
  await event.evaluate((row) => row.scrollIntoView({ block: 'end' }))
  await event.getByRole('radio').check()
  await expect(page.getByRole('button', { name: 'Подтвердить' })).toBeVisible()
  await expect(event).toBeInViewport({ ratio: 1 })
})
