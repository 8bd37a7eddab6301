import { signIns } from '../portal/people'
import { expect, open, test } from './journey'

test('notification settings are switched one by one or as a block, and saved together', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, () => signIn(signIns.administrator), '/notification-manager')
  const save = page.getByRole('button', { name: 'Сохранить' })
  await expect(save).toBeDisabled()

  const block = page.getByRole('article').filter({ hasText: 'Квесты' })
  await block.getByLabel('Push-уведомления').check()
  await block.getByRole('button', { name: 'Подробнее' }).click()
  const news = page.getByRole('group', { name: 'В квесте появились новые материалы' })
  await expect(news.getByLabel('Push-уведомления')).toBeChecked()
  await news.getByLabel('Письма на почту').check()
  await page.getByRole('dialog').getByRole('button', { name: 'Закрыть' }).first().click()

  // Unsaved changes are there again after a new sign-in. Only this request fails, as the notice of an earlier
  // one would cover the button.
  const restoreSaving = portal.fail('POST /api/v1/notification_manager/configs', 401)
  await save.click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click()
  restoreSaving()
  await signIn(signIns.administrator)
  await expect(page).toHaveURL('/')
  // They also stay if the portal is down.
  const restoreLoading = portal.fail('GET /api/v1/notification_manager/configs', 502)
  await page.goto('/notification-manager')
  await expect(page.getByRole('button', { name: 'Обновить' })).toBeVisible()
  restoreLoading()
  await page.goto('/notification-manager')

  const restore = portal.fail('POST /api/v1/notification_manager/configs', 403)
  await save.click()
  await expect(page.getByText('Нет доступа')).toBeVisible()
  await expect(page.getByText('Изменения сохранены')).toBeHidden()
  await expect(block.getByLabel('Push-уведомления')).toBeChecked()
  restore()
  await save.click()
  await expect(page.getByText('Изменения сохранены')).toBeVisible()
  await expect(save).toBeDisabled()

  await page.reload()
  await expect(block.getByLabel('Push-уведомления')).toBeChecked()
  expect(portal.world.notificationManager.switched.get(4)).toEqual({
    'quest_stage.push': true,
    'quest_task.push': true,
    'quest_news.push': true,
    'quest_news.email': true,
  })
})
