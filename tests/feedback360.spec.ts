import type { Page } from '@playwright/test'
import { signIns } from '../portal/people'
import { answered, choose, expect, open, press, secondWindow, test } from './journey'

const row = (page: Page, name: string) =>
  page.getByRole('article').filter({ has: page.getByRole('heading', { name, exact: true }) })

/** Moves the slider to the second value. */
async function rate(page: Page) {
  await page.getByRole('slider').press('ArrowRight')
  await page.getByRole('slider').press('ArrowRight')
}

test('a colleague is evaluated, half of the survey offline', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Оценка 360°')
  await expect(page).toHaveURL('/feedback360/assessment')
  // The open section is chosen again.
  await choose(page, 'Оценка 360°')
  await page.getByRole('button', { name: 'Оценить себя' }).first().click()
  await expect(page).toHaveURL(/survey|info/)
  await page.goBack()
  await page.getByRole('tab', { name: 'Я оцениваю' }).click()
  // A survey that loads late doesn't open after the user has left the list.
  const answerSurvey = portal.delay('GET /api/v1/assessment360/*/survey/*', 60_000)
  await row(page, 'Айгуль Асанова').getByRole('button', { name: 'Оценить' }).click()
  await page.getByRole('tab', { name: 'Мои оценки' }).click()
  await expect(row(page, 'Руководители магазинов: первый год')).toBeVisible()
  const answer = answered(page, /\/survey\//)
  answerSurvey()
  await answer
  await page.getByRole('tab', { name: 'Я оцениваю' }).click()
  await row(page, 'Айгуль Асанова').getByRole('button', { name: 'Оценить' }).click()
  await expect(page.getByRole('heading', { name: 'Инструкция по оценке' })).toBeVisible()
  await press(page, 'Начать оценку')

  await expect(page.getByText('Вопрос 1 из 7')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Далее' })).toBeDisabled()
  await rate(page)
  await press(page, 'Далее')
  await expect(page.getByText('Вопрос 2 из 7')).toBeVisible()
  await page.getByText('Не могу ответить').click()
  await page.getByRole('tab', { name: /^1/ }).click()
  await press(page, 'Не сохранять')
  await expect(page.getByRole('slider')).toHaveValue('2')
  await page.getByRole('tab', { name: '2', exact: true }).click()
  await expect(page.getByRole('checkbox')).not.toBeChecked()

  await setOnline(false)
  for (const number of [2, 3, 4, 5]) {
    await expect(page.getByText(`Вопрос ${number} из 7`)).toBeVisible()
    await rate(page)
    await press(page, 'Далее')
  }
  await page.getByRole('textbox').fill('Объясняет так, что хочется работать')
  // Another question would drop the text.
  await page.getByRole('tab', { name: /^1/ }).click()
  await press(page, 'Отмена')
  await press(page, 'Далее')
  await expect(page.getByText('Вопрос 7 из 7')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('Ответ на этот вопрос не сохранится')).toBeVisible()
  await press(page, 'Отмена')
  await page.getByText('Не могу ответить').click()
  await press(page, 'Завершить')
  await expect(page.getByText('Ваш ответ сохранён и отправится')).toBeVisible()
  await page.getByRole('link', { name: 'Ко всем оценкам' }).click()
  await expect(row(page, 'Айгуль Асанова')).toContainText('Оценено')

  await setOnline(true)
  const evaluation = () =>
    portal.world.feedback360.campaigns[0]!.participants.find(
      ({ userId }) => userId === 14,
    )!.evaluations.get(1)
  await expect.poll(() => evaluation()?.isSubmitted).toBe(true)
  expect(evaluation()?.answers.get(16)?.value).toBe('Объясняет так, что хочется работать')
  await expect(row(page, 'Айгуль Асанова')).toContainText('Оценено')

  await page.getByRole('button', { name: 'Отказаться: Ольга Журавлёва' }).click()
  await press(page, 'Отказаться')
  await expect(page.getByText('Точно не хотите оценивать коллегу?')).toBeVisible()
  const refusal = { result: false, message: 'Оценка обязательна' }
  portal.fail('GET /api/v1/assessment360/*/cancelled', 200, refusal, { times: 1 })
  await press(page, 'Отказаться')
  await expect(page.getByText('Оценка обязательна')).toBeVisible()
  await press(page, 'Отказаться')
  await expect(row(page, 'Ольга Журавлёва')).toContainText('Отказ')
})

test('a survey completed offline shows that another window has sent it', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await open(page, signIn, '/feedback360/evaluating')
  await row(page, 'Айгуль Асанова').getByRole('button', { name: 'Оценить' }).click()
  await press(page, 'Начать оценку')
  await expect(page.getByText('Вопрос 1 из 7')).toBeVisible()
  const other = await secondWindow(page, portal)
  await other.window.goto('/')
  await expect(other.window.getByRole('button', { name: 'Меню' })).toBeVisible()
  // Browsers draw a window in the background once a second, and each click waits for that.
  await page.bringToFront()
  await phone.network(false)
  for (let number = 1; number <= 7; number += 1) {
    await expect(page.getByText(`Вопрос ${number} из 7`)).toBeVisible()
    await page.getByText('Не могу ответить').click()
    await press(page, number < 7 ? 'Далее' : 'Завершить')
  }
  await expect(page.getByText('Ваш ответ сохранён и отправится')).toBeVisible()
  await other.phone.network(false)
  await other.phone.network(true)
  await expect(page.getByText('Спасибо за оценку!')).toBeVisible()
})

test('evaluators are loaded after reconnecting, chosen and confirmed', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/feedback360/assessment')
  await expect(row(page, 'Руководители магазинов: первый год')).toBeVisible()
  await setOnline(false)
  await press(page, 'Выбрать коллег')
  await expect(page.getByRole('heading', { name: /интернет/ })).toBeVisible()
  await setOnline(true)
  await page.getByRole('button', { name: 'Убрать из списка: Марина Белкина' }).click()
  // The choice survives another interruption of the network.
  await setOnline(false)
  await setOnline(true)
  await press(page, 'Добавить оценивающих')
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('textbox').fill('дрозд')
  await dialog.getByRole('option', { name: 'Кирилл Дроздов' }).click()
  await dialog.getByRole('button', { name: 'Применить' }).click()
  await expect(dialog).toBeHidden()
  const people = page.getByRole('listitem')
  await expect(people).toHaveText([/Айгуль Асанова/, /Сергей Панин/, /Кирилл Дроздов/])

  const restore = portal.fail('POST /api/v1/assessment/*', 403, { message: 'Портал занят' })
  await press(page, 'Подтвердить список')
  await press(page, 'Подтвердить')
  await expect(page.getByText('Портал занят')).toBeVisible()
  await expect(people).toHaveCount(3)
  restore()
  // A list changed on another device isn't overwritten without a question.
  const { participants } = portal.world.feedback360.campaigns[1]!
  participants[0]!.evaluators = [14, 9]
  await press(page, 'Подтвердить')
  await press(page, 'Новый вариант')
  await expect(people).toHaveText([/Алексей Гостев/, /Айгуль Асанова/])
  expect(participants[0]!.evaluators).toEqual([14, 9])
  await press(page, 'Подтвердить список')
  await press(page, 'Подтвердить')
  await expect(page.getByText('Оценивающие подтверждены!')).toBeVisible()
  await page.getByRole('link', { name: 'Ко всем оценкам' }).click()
  await expect(row(page, 'Руководители магазинов: первый год')).toContainText('Подтверждение')
  // The list is in the history only once.
  await page.goBack()
  await expect(page).toHaveURL('/')
})

test('the module opens its first tab; an administrator sees changes and results', async ({
  page,
  signIn,
  portal,
}) => {
  // Few enough for one page: portals promise no order.
  for (const campaign of portal.world.feedback360.campaigns) {
    const isNeeded = ({ userId }: { userId: number }) => [2, 3, 12].includes(userId)
    campaign.participants = campaign.participants.filter(isNeeded)
  }
  await open(page, () => signIn(signIns.administrator), '/feedback360')
  await expect(page).toHaveURL('/feedback360/assessment')
  await page.getByRole('tab', { name: 'Управление' }).click()
  await page.getByRole('link', { name: /Обратная связь: осень/ }).click()
  const changed = page.getByText('Есть изменения')
  await expect(changed).toHaveCount(2)
  await page.getByRole('link', { name: 'Марина Белкина', exact: true }).last().click()
  await expect(page.getByText('Оценивающие:')).toBeVisible()
  await page.goBack()
  await expect(changed).toHaveCount(1)

  await page.goto('/feedback360/manage/126')
  const restore = portal.fail('GET /api/v1/assessment360/*/result/*', 403, {
    message: 'Итоги ещё не открыты',
  })
  await row(page, 'Илья Воронцов').getByRole('button', { name: 'Результаты' }).click()
  await expect(page.getByText('Итоги ещё не открыты')).toBeVisible()
  restore()
  await press(page, 'Обновить')
  await page.getByRole('link', { name: /Своими словами/ }).click()
  await expect(page.getByText('Держит магазин в порядке')).toBeVisible()
})
