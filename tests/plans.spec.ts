import { signIns } from '../portal/people'
import { expect, open, test, type } from './journey'

test('a manager approves a plan and completes it', async ({ page, signIn, portal }) => {
  await open(page, signIn, '/plans/team/2/my_plans')
  const button = (name: string) => page.getByRole('button', { name, exact: true })

  const restore = portal.fail('POST /api/v1/development_plan/*/approve', 200, { result: false })
  await button('Согласовать').click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  restore()
  await button('Согласовать').click()
  await button('Отлично').click()
  await expect(page.getByText('В работе', { exact: true })).toBeVisible()
  await expect(button('Согласовать')).toHaveCount(0)

  await button('Завершить').click()
  const window = page.getByRole('dialog')
  const complete = window.getByRole('button', { name: 'Завершить' })
  await expect(complete).toBeDisabled()
  await window.getByLabel('Результат').fill('Ведёт смену без подсказок')
  const confirm = portal.fail('POST /api/v1/development_plan/*/complete', 200)
  await complete.click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  confirm()
  await complete.click()
  await button('Отлично').click()
  await expect(page).toHaveURL('/plans/team/2/my_plans/completed')
  await expect(page.getByText('Ведёт смену без подсказок')).toBeVisible()
  await page.getByRole('tab', { name: 'Активные' }).click()
  await expect(button('Создать план')).toBeVisible()
})

test('the progress of two actions is saved; a refused comment keeps its text', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await open(page, signIn, '/plans/my_plans')
  await page
    .getByRole('button', { name: /^Развитие на рабочем месте/ })
    .first()
    .click()
  const window = page.getByRole('dialog')
  const numbers = window.getByRole('textbox')
  // Without an answer the new value stays, and is sent later.
  const reconnect = portal.disconnect('POST /api/v1/development_plan/action/*')
  await numbers.nth(2).fill('70')
  await numbers.nth(2).press('Tab')
  await expect(page.getByText('Данные отправятся позже')).toBeVisible()
  await expect(numbers.nth(2)).toHaveValue('70')
  reconnect()
  await numbers.nth(1).fill('80')
  await numbers.nth(2).fill('90')
  await numbers.nth(2).press('Tab')
  await expect(window.getByRole('progressbar').first()).toHaveAttribute('aria-valuenow', '90')
  await window.getByRole('button', { name: 'Применить' }).click()
  await expect(page.getByText('Выполнено 43%')).toBeVisible()

  const restore = portal.fail('POST /api/v1/development_plan/goal/*/comment', 200, {
    result: false,
  })
  await page.getByRole('button', { name: 'Добавить комментарий' }).first().click()
  await window.getByLabel('Комментарий').fill('График ведёт Марина\nПланёрки — следующие')
  const question = page.getByRole('alertdialog', { name: 'Несохранённые изменения' })
  const leave = (name: string) => window.getByRole('button', { name, exact: true }).click()
  for (const stay of [phone.pressBack, () => leave('Закрыть'), () => leave('Отмена')]) {
    await stay()
    await question.getByRole('button', { name: 'Отмена' }).click()
    await expect(question).toBeHidden()
  }
  const save = window.getByRole('button', { name: 'Сохранить' })
  await save.click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  restore()
  await save.click()
  const comment = page.getByRole('article').filter({ hasText: 'График ведёт Марина' }).last()
  // The comment's menu covers none of its text.
  await comment.getByRole('link').last().hover()
  await comment.getByRole('button', { name: 'Действия' }).click()
  await page.getByRole('button', { name: 'Изменить' }).click()
  await expect(window.getByLabel('Комментарий')).toHaveValue(
    'График ведёт Марина\nПланёрки — следующие',
  )
})

test('a new plan is created, edited and sent for approval; leaving it unsaved needs a confirmation', async ({
  page,
  signIn,
  portal,
}) => {
  portal.world.developmentPlans.plans = []
  await open(page, () => signIn(signIns.employee), '/plans/my_plans')
  await page.getByRole('button', { name: 'Создать план' }).click()
  const save = page.getByRole('button', { name: 'Сохранить', exact: true })
  await page.getByLabel('Название плана').fill('Первые полгода')
  await page.getByLabel('Срок').click()
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /Следующий месяц/ })
    .click()
  await page.getByRole('dialog').getByText('15', { exact: true }).click()
  await page.getByLabel('Название цели').fill('Работать на кассе')
  for (const n of [0, 1, 2]) {
    await expect(save).toBeDisabled()
    await page.getByRole('button', { name: 'Добавить развивающее действие' }).nth(n).click()
    await type(page.getByRole('listitem').getByRole('textbox').nth(n), `Шаг ${n + 1}`)
  }

  // The draft survives a restart.
  await page.reload()
  await expect(page.getByLabel('Название цели')).toHaveValue('Работать на кассе')
  await page.getByRole('button', { name: 'Назад' }).click()
  await page.getByRole('button', { name: 'Отмена' }).click()
  const answer = portal.delay('POST /api/v1/development_plan/create', 60_000)
  await save.click()
  await save.click({ force: true })
  answer()
  await page.getByRole('button', { name: 'Отлично' }).click()
  await expect(page).toHaveURL('/plans/my_plans')
  const created = portal.requests.filter(({ path }) => path.endsWith('/development_plan/create'))
  expect(created).toHaveLength(1)

  await page.getByRole('button', { name: 'Изменить план' }).click()
  await page.getByLabel('Название плана').fill('Первый год')
  // The user goes back before the answer.
  const edited = portal.delay('POST /api/v1/development_plan/*/edit', 60_000)
  await save.click()
  await page.getByRole('button', { name: 'Назад' }).click()
  await expect(page.getByText('Первые полгода')).toBeVisible()
  edited()
  await expect(page.getByText('Первый год')).toBeVisible()
  await page.getByRole('button', { name: 'Отправить на согласование' }).click()
  await page.getByRole('button', { name: 'Отлично' }).click()
  await expect(page.getByText('На согласовании', { exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Изменить план' })).toHaveCount(0)
})

test('removing an action keeps the progress of the others, also when an answer is lost', async ({
  page,
  signIn,
  portal,
}) => {
  const [plan] = portal.world.developmentPlans.plans
  Object.assign(plan!, { id: 77, sentAt: null, approvedAt: null, goals: plan!.goals.slice(0, 1) })
  await open(page, signIn, '/plans/modify/77/1')
  const remove = page.getByRole('button', { name: 'Удалить', exact: true })
  await page.getByRole('listitem').first().getByRole('button', { name: 'Удалить' }).click()
  await page.getByRole('alertdialog').locator(remove).click()

  // The plan is saved, but the answer is lost.
  portal.loseAnswer('POST /api/v1/development_plan/77/edit', { times: 1 })
  const restore = portal.disconnect('GET /api/v1/development_plan')
  const save = page.getByRole('button', { name: 'Сохранить', exact: true })
  await save.click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  restore()
  await save.click()
  await expect(page.getByText('Изменения сохранены!')).toBeVisible()
  const [block] = plan!.goals[0]!.blocks
  expect(block!.actions.map(({ progress }) => progress)).toEqual([40, 75])
})

test('a refused change explains the new state of the plan', async ({ page, signIn, portal }) => {
  const [plan] = portal.world.developmentPlans.plans
  Object.assign(plan!, { id: 77, sentAt: null, approvedAt: null, goals: plan!.goals.slice(0, 1) })
  await open(page, signIn, '/plans/my_plans')
  await page.getByRole('button', { name: 'Изменить план' }).click()
  await page.getByLabel('Название плана').fill('К территориальному руководителю')
  Object.assign(plan!, { sentAt: new Date(), approvedAt: new Date() })
  const save = page.getByRole('button', { name: 'Сохранить', exact: true })
  await save.click()
  await expect(page.getByText('План уже согласован. Теперь изменить его может')).toBeVisible()
  await expect(page.getByLabel('Название плана')).toHaveValue('К территориальному руководителю')

  // The draft stays readable after the plan has been deleted.
  portal.world.developmentPlans.plans = []
  await page.reload()
  await expect(page.getByText('Этого плана больше нет')).toBeVisible()
  await expect(page.getByLabel('Название плана')).toHaveValue('К территориальному руководителю')
})

test('a filter applies to its own list of people only', async ({ page, signIn, portal }) => {
  const restore = portal.fail('GET /api/v1/development_plan/employees', 500)
  await open(page, () => signIn(signIns.administrator), '/plans')
  await expect(page).toHaveURL('/plans/employees')
  // A list that fails to load leaves the way to the others open.
  await expect(page.getByText('Ошибка 500')).toBeVisible()
  await expect(page.getByRole('tab', { name: 'Моя команда' })).toBeVisible()
  restore()
  await page.getByRole('button', { name: 'Обновить' }).click()
  await page.getByRole('button', { name: 'Фильтры' }).click()
  await page.getByPlaceholder('Имя или фамилия').fill('Белкина')
  await page.getByRole('button', { name: 'Применить' }).click()
  await expect(page.getByRole('article')).toHaveCount(1)
  await page.getByRole('tab', { name: 'Моя команда' }).click()
  await expect(page.getByRole('link', { name: 'Кирилл' })).toBeVisible()
  await page.getByRole('link', { name: 'Кирилл' }).click()
  await expect(page).toHaveURL(/\/plans\/team\/\d+\/my_goals/)
})
