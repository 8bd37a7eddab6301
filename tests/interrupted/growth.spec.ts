import { press } from '../journey'
import { interrupted } from './table'

interrupted({
  'a goal': {
    address: '/plans/my_goals',
    open: (page) => press(page, 'Создать цель'),
    async write(page, words) {
      const window = page.getByRole('dialog', { name: 'Новая цель' })
      await window.getByLabel('Название цели').fill(words)
      await window.getByLabel('Целевое значение').fill('12')
      await window.getByLabel('Единицы измерения').click()
      await page.getByRole('option', { name: 'Часы (ч)' }).click()
      await window.getByLabel('Приоритет').click()
      await page.getByRole('option', { name: 'Высокий' }).click()
      await window.getByLabel('Срок').click()
      await page.getByRole('button', { name: /следующ/i }).click()
      await page.getByRole('button', { name: /^15 / }).click()
    },
    send: 'Сохранить',
    call: 'POST /api/v1/goals/create',
    savedData: ({ developmentPlans }) => developmentPlans,
  },
  'a comment on a plan’s goal': {
    address: '/plans/my_plans',
    open: (page) => page.getByRole('button', { name: 'Добавить комментарий' }).first().click(),
    write: (page, words) => page.getByRole('dialog').getByLabel('Комментарий').fill(words),
    send: 'Сохранить',
    call: 'POST /api/v1/development_plan/goal/*/comment',
    savedData: ({ developmentPlans }) => developmentPlans,
  },
  'a change of a goal': {
    address: '/plans/my_goals',
    // Leaves one goal, which isn't approved yet.
    prepare: ({ developmentPlans }) => developmentPlans.goals.splice(0, 3),
    async open(page) {
      await page.getByRole('article').getByRole('button', { name: 'Действия' }).first().click()
      await press(page, 'Изменить')
    },
    write: (page, words) => page.getByRole('dialog').getByLabel('Название цели').fill(words),
    send: 'Сохранить',
    call: 'POST /api/v1/goals/*/edit',
    savedData: ({ developmentPlans }) => developmentPlans,
    concurrentEdit: {
      change: ({ developmentPlans: { goals } }) => (goals[0]!.title = 'Новее'),
      remove: ({ developmentPlans: { goals } }) => goals.shift(),
    },
  },
  'a change of a comment on a plan’s goal': {
    address: '/plans/my_plans',
    prepare: ({ developmentPlans }) => {
      const now = new Date()
      const comment = { id: 77, authorId: 1, text: 'Начну', createdAt: now, modifiedAt: now }
      developmentPlans.plans[0]!.goals[0]!.comments = [comment]
    },
    async open(page) {
      const comment = page.getByRole('article').filter({ hasText: 'Анна Соколова' }).last()
      await comment.getByRole('button', { name: 'Действия' }).click()
      await press(page, 'Изменить')
    },
    write: (page, words) => page.getByRole('dialog').getByLabel('Комментарий').fill(words),
    send: 'Сохранить',
    call: 'POST /api/v1/development_plan/goal/*/comment',
    savedData: ({ developmentPlans }) => developmentPlans,
    concurrentEdit: {
      change: ({ developmentPlans: { plans } }) =>
        (plans[0]!.goals[0]!.comments[0]!.text = 'Новее'),
      remove: ({ developmentPlans: { plans } }) => (plans[0]!.goals[0]!.comments = []),
    },
  },
  'a development plan': {
    address: '/plans/modify/create/1',
    asks: true,
    prepare: ({ developmentPlans }) => (developmentPlans.plans = []),
    async write(page, words) {
      await page.getByLabel('Название плана').fill(words)
      await page.getByLabel('Срок').click()
      await page.getByRole('button', { name: /следующ/i }).click()
      await page.getByRole('button', { name: /^15 / }).click()
      await page.getByLabel('Название цели').fill('Работать на кассе')
      for (const n of [0, 1, 2]) {
        await page.getByRole('button', { name: 'Добавить развивающее действие' }).nth(n).click()
        await page
          .getByRole('listitem')
          .getByRole('textbox')
          .nth(n)
          .fill(`Шаг ${n + 1}`)
      }
    },
    send: 'Сохранить',
    call: 'POST /api/v1/development_plan/create',
    savedData: ({ developmentPlans }) => developmentPlans,
    successText: 'Новый план создан!',
  },
  'a change of a development plan': {
    address: '/plans/modify/77/1',
    asks: true,
    prepare: ({ developmentPlans: { plans } }) =>
      Object.assign(plans[0]!, {
        id: 77,
        sentAt: null,
        approvedAt: null,
        goals: plans[0]!.goals.slice(0, 1),
      }),
    write: (page, words) => page.getByLabel('Название плана').fill(words),
    send: 'Сохранить',
    call: 'POST /api/v1/development_plan/77/edit',
    savedData: ({ developmentPlans }) => developmentPlans,
    successText: 'Изменения сохранены!',
    concurrentEdit: {
      change: ({ developmentPlans: { plans } }) => (plans[0]!.title = 'Новее'),
      remove: ({ developmentPlans: { plans } }) => plans.shift(),
    },
  },
  'the approval of a plan': {
    address: '/plans/team/2/my_plans',
    send: 'Согласовать',
    call: 'POST /api/v1/development_plan/*/approve',
    savedData: ({ developmentPlans: { plans } }) =>
      plans.filter(({ userId, approvedAt }) => userId === 2 && approvedAt).length === 1,
    choice: 'true',
    successText: 'План развития согласован',
  },
  'the completion of a goal': {
    address: '/plans/my_goals',
    // Leaves one goal, which isn't approved yet.
    prepare: ({ developmentPlans }) => developmentPlans.goals.splice(0, 3),
    open: (page) => page.getByRole('article').first().waitFor(),
    async send(page) {
      await page.getByRole('article').getByRole('button', { name: 'Действия' }).first().click()
      await press(page, 'Завершить')
      await page.getByRole('alertdialog').getByRole('button', { name: 'Завершить' }).click()
    },
    call: 'POST /api/v1/goals/*/complete',
    savedData: ({ developmentPlans: { goals } }) => Boolean(goals[0]!.completedAt),
    choice: 'true',
  },
  'the result of a plan': {
    address: '/plans/team/3/my_plans',
    open: (page) => press(page, 'Завершить'),
    write: (page, words) => page.getByLabel('Результат').fill(words),
    send: 'Завершить',
    call: 'POST /api/v1/development_plan/*/complete',
    savedData: ({ developmentPlans }) => developmentPlans,
  },
})
