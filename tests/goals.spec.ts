import type { Page } from '@playwright/test'
import { signIns } from '../portal/people'
import { expect, open, test, type } from './journey'

const row = (page: Page, title: string) =>
  page.getByRole('article').filter({ has: page.getByRole('heading', { name: title }) })
const figure = (page: Page, name: string) =>
  page.locator('dl > div').filter({ hasText: name }).locator('dd')

test('a goal is created, updated and completed; refused changes are reverted', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, () => signIn(signIns.employee), '/plans')
  // Employees without a team are redirected to their own goals, also from other people's pages.
  await expect(page).toHaveURL('/plans/my_goals')
  const answer = portal.delay('GET /api/v1/development_plan/tabs', 60_000)
  await page.goto('/plans/team/3/my_goals')
  await expect(page.getByText('Нет доступа')).toBeVisible()
  answer()
  await expect(page).toHaveURL('/plans/my_goals')

  // The goals are shown even if the person's card fails to load.
  portal.fail('GET /api/v1/development_plan/user', 500)
  await page.reload()
  await page.getByRole('tab', { name: 'Завершённые' }).click()
  await expect(page.getByText('Завершите хотя бы одну цель')).toBeVisible()
  await page.getByRole('button', { name: 'Создать цель' }).click()
  const window = page.getByRole('dialog', { name: 'Новая цель' })
  const save = window.getByRole('button', { name: 'Сохранить' })
  await window.getByLabel('Название цели').fill('Ян')
  const target = window.getByLabel('Целевое значение')
  await target.focus()
  await page.keyboard.insertText('125 000 000')
  await expect(target).toHaveValue('125000000')
  await target.fill('12')
  await window.getByLabel('Единицы измерения').click()
  await page.getByRole('option', { name: 'Часы (ч)' }).click()
  await window.getByLabel('Приоритет').click()
  await page.getByRole('option', { name: 'Высокий' }).click()
  await expect(save).toBeDisabled()
  await window.getByLabel('Срок').click()
  await page.getByRole('button', { name: /следующ/i }).click()
  await page.getByRole('button', { name: /^15 / }).click()
  await save.click()
  await expect(page.getByText('Название цели слишком короткое')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  await window.getByLabel('Название цели').fill('Освоить кассу <самообслуживания>')
  const restoreSaving = portal.fail('POST /api/v1/goals/create', 200, { result: false })
  await save.click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  restoreSaving()
  await save.click()
  await page.getByRole('button', { name: 'Отлично' }).click()
  await expect(page).toHaveURL('/plans/my_goals/active')

  // New goals wait for approval: their section is open.
  const goal = row(page, 'Освоить кассу <самообслуживания>')
  const progress = goal.getByRole('textbox', { name: 'Прогресс' })
  const setProgress = async (value: string) => {
    // A tap selects the number, so that typing replaces it.
    await progress.click()
    await type(progress, value)
    await progress.press('Tab')
  }
  const restoreProgress = portal.fail('POST /api/v1/goals/*/updateProgress', 403, {
    message: 'Прогресс уже проверяют',
  })
  await setProgress('5')
  await expect(page.getByText('Прогресс уже проверяют')).toBeVisible()
  await expect(progress).toHaveValue('0')
  restoreProgress()
  await setProgress('3')
  await setProgress('12')
  await expect(progress).toHaveValue('12')
  await expect(figure(page, 'Прогресс')).toContainText('+')

  const complete = async () => {
    await goal.getByRole('button', { name: 'Действия' }).click()
    await page.getByRole('button', { name: 'Завершить' }).click()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Завершить' }).click()
  }
  const restore = portal.fail('POST /api/v1/goals/*/complete', 403, { message: 'Идёт проверка' })
  await complete()
  await expect(page.getByText('Идёт проверка')).toBeVisible()
  await expect(goal).toBeVisible()
  restore()
  const answerCompletion = portal.delay('POST /api/v1/goals/*/complete', 60_000)
  await complete()
  await expect(goal).toBeHidden()
  await page.getByRole('tab', { name: 'Завершённые' }).click()
  await expect(page.getByText('Завершите хотя бы одну цель')).toBeVisible()
  answerCompletion()
  await expect(goal).toBeVisible()
})

test('a manager approves and edits the goals of their team', async ({ page, signIn, portal }) => {
  await open(page, signIn, '/plans')
  await expect(page).toHaveURL('/plans/my_team')
  await page.getByRole('link', { name: 'Илья Воронцов' }).click()
  await expect(page).toHaveURL('/plans/team/2/my_goals')

  await page.getByRole('button', { name: 'Несогласованные цели' }).click()
  const goal = row(page, 'Стать наставником для новых консультантов')
  const act = async (action: string) => {
    await goal.getByRole('button', { name: 'Действия' }).click()
    await page.getByRole('button', { name: action, exact: true }).click()
  }
  await expect(row(page, 'Обновить витрину у входа')).toBeVisible()
  await expect(
    row(page, 'Обновить витрину у входа').getByRole('button', { name: 'Действия' }),
  ).toHaveCount(0)
  const restore = portal.fail('POST /api/v1/goals/*/approve', 200, { result: false })
  await act('Согласовать')
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Отлично' })).toBeHidden()
  restore()
  await act('Согласовать')
  await page.getByRole('button', { name: 'Отлично' }).click()
  // The goal has moved to the approved ones, which are open.
  await page.getByRole('button', { name: 'Несогласованные цели' }).click()
  await act('Изменить')
  const window = page.getByRole('dialog', { name: 'Изменение цели' })
  await expect(window.getByLabel('Целевое значение').first()).toBeDisabled()
  await window.getByLabel('Ключевой результат').first().fill('Пройти «Школу наставника»')
  await page.keyboard.press('Escape')
  const question = page.getByRole('alertdialog', { name: 'Несохранённые изменения' })
  await question.getByRole('button', { name: 'Отмена' }).click()
  await window.getByRole('button', { name: 'Сохранить' }).click()
  await expect(window).toBeHidden()
  // A tap on the bar opens the card, too. The bar itself takes none, hence `force`.
  await goal.getByRole('progressbar').first().click({ force: true })
  await expect(page.getByRole('heading', { name: 'Пройти «Школу наставника»' })).toBeVisible()

  // While the user's own goals load, the other person's aren't shown.
  const answer = portal.delay('GET /api/v1/goals*', 60_000)
  await page.goto('/plans/my_goals')
  await expect(page.getByRole('heading', { name: 'План развития' })).toBeVisible()
  await expect(goal).toBeHidden()
  answer()
  await expect(row(page, 'Поднять выручку магазина в зимний сезон')).toBeVisible()
})

test('offline, progress waits for the network and loaded competencies stay readable', async ({
  page,
  signIn,
  setOnline,
  portal,
}) => {
  // Competencies that fail to load leave the rest of the page.
  const restore = portal.fail('GET /api/v1/development_plan/competencies', 500)
  await open(page, signIn, '/plans/my_competencies')
  const reload = page.getByRole('button', { name: 'Обновить' })
  await expect(reload).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Прогресс плана' })).toBeVisible()
  restore()
  await reload.click()
  await expect(page.getByRole('heading', { name: 'Внимание к покупателю' })).toBeVisible()
  await page.getByRole('tab', { name: 'Цели' }).click()
  const progress = row(page, 'Поднять выручку магазина').getByRole('textbox', { name: 'Прогресс' })
  await expect(progress).toBeVisible()

  await setOnline(false)
  await progress.click()
  await progress.fill('3000000')
  await progress.press('Enter')
  await page.getByRole('tab', { name: 'Компетенции' }).click()
  await expect(page.getByRole('heading', { name: 'Внимание к покупателю' })).toBeVisible()
  await page.getByRole('tab', { name: 'Цели' }).click()
  await expect(progress).toHaveValue(/^3.000.000$/)
  // A list that was never loaded shows neither an empty state nor a skeleton.
  await page.getByRole('tab', { name: 'Завершённые' }).click()
  await expect(reload).toBeVisible()
  await page.getByRole('tab', { name: 'Активные' }).click()
  await setOnline(true)
  await expect
    .poll(() => portal.requests.some(({ path }) => path.endsWith('/updateProgress')))
    .toBe(true)
})
