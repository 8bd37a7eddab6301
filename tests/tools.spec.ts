import { choose, expect, test as release } from './journey'
import { test } from './kit'

test('developer tools close a module, open links and push notifications, and send one', async ({
  page,
  openKit,
  portal,
}) => {
  await openKit('tips')
  await page.goto('/tools')
  await page.getByRole('button', { name: 'Менеджер модулей' }).click()
  const news = page.getByRole('switch', { name: 'news' })
  await expect(news).toBeChecked()
  await page.getByText('news', { exact: true }).click()
  await expect(news).not.toBeChecked()
  await page.getByRole('button', { name: 'Назад' }).click()
  await page.getByRole('button', { name: 'Меню' }).click()
  const menu = page.getByRole('navigation')
  await expect(menu.getByRole('link', { name: 'Уроки' })).toBeVisible()
  await expect(menu.getByRole('link', { name: 'Новости' })).toBeHidden()

  // The test mode shows the target of a link instead of opening it.
  await page.goto('/tools/links')
  const mode = page.getByRole('switch')
  const link = page.getByRole('link', { name: '/study/lessons' }).first()
  await page.getByText('Тестовый режим').click()
  await expect(mode).toBeChecked()
  const logged = page.waitForEvent('console', (message) =>
    message.text().includes('/study/lessons'),
  )
  await link.click()
  await logged
  await page.getByText('Тестовый режим').click()
  await link.click()
  await expect(page).toHaveURL(/\/lessons/)

  await page.goto('/tools/push-check')
  const run = page.getByRole('button', { name: 'Выполнить' })
  await page.getByRole('textbox').fill('[]')
  await run.click()
  await expect(page.getByText('Это не запись в JSON')).toBeVisible()
  await page.getByRole('textbox').fill('{"event":"nobody/knows","url":"/study/lessons"}')
  await run.click()
  await expect(page).toHaveURL(/\/lessons/)

  await page.goto('/tools/push')
  const title = page.getByPlaceholder('Заголовок')
  const send = page.getByRole('button', { name: 'Отправить' })
  await title.fill('Проверка')
  await expect(send).toBeDisabled()
  await page.getByPlaceholder('Сообщение').fill('Слышно?')
  const restore = portal.fail('POST /api/v1/push/send', 403)
  await send.click()
  await expect(page.getByText('Нет доступа')).toBeVisible()
  await expect(title).toHaveValue('Проверка')
  restore()
  await send.click()
  await expect(title).toHaveValue('')
  expect(portal.world.pushes).toMatchObject([{ title: 'Проверка', body: 'Слышно?' }])
})

release('a release build has no developer tools', async ({ page, signIn }) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Новости')
  await page.getByRole('button', { name: 'Меню' }).click()
  await expect(page.getByRole('navigation').getByRole('link', { name: 'Уроки' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Инструменты' })).toBeHidden()
  await page.goto('/tools')
  await expect(page.getByRole('heading', { name: '404' })).toBeVisible()
})
