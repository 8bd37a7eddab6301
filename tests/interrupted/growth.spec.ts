import { interrupted, press } from './table'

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
    kept: ({ developmentPlans }) => developmentPlans,
  },
  'a comment on a plan’s goal': {
    address: '/plans/my_plans',
    open: (page) => page.getByRole('button', { name: 'Добавить комментарий' }).first().click(),
    write: (page, words) => page.getByRole('dialog').getByLabel('Комментарий').fill(words),
    send: 'Сохранить',
    call: 'POST /api/v1/development_plan/goal/*/comment',
    kept: ({ developmentPlans }) => developmentPlans,
  },
})
