import { signIns } from '../portal/world'
import { answered, expect, open, press, test, type } from './journey'

test('a presentation is shown until its end, which is reported once', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn(signIns.newcomer)
  await expect(page.getByText('Добро пожаловать на берег!')).toBeVisible()
  const next = page.getByRole('dialog').getByRole('button').last()
  for (const slide of ['2/3', '3/3']) {
    await next.click()
    await expect(page.getByText(slide)).toBeVisible()
  }
  await next.click()
  // The portal's settings name the next page.
  await expect(page.getByRole('heading', { name: 'Моё обучение' })).toBeVisible()
  await page.goto('/')
  await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
  const reports = portal.requests.filter(({ path }) => /onboarding.complete/.test(path))
  expect(reports).toHaveLength(1)
})

test('late answers neither lead away from a page that a link has opened meanwhile nor cover it', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  portal.world.presentations[0]!.slides.splice(1)
  await page.goto('/')
  await signIn(signIns.newcomer)
  const complete = portal.delay('GET /api/v1/onboarding/complete/*', 60_000)
  await press(page, 'Начать обучение')
  await complete.received
  await phone.openLink('com.quorvane.veltrano:///tech-support')
  const letter = page.getByLabel('Сообщение')
  await expect(letter).toBeVisible()
  const completed = answered(page, /onboarding.complete/)
  complete()
  await completed

  await letter.fill('Не могу открыть урок')
  await page.getByRole('checkbox').check()
  const send = portal.delay('POST /v2/email/send', 60_000)
  await press(page, 'Отправить')
  await send.received
  await phone.openLink('com.quorvane.veltrano:///settings')
  await expect(page).toHaveURL('/settings')
  send()
  await expect(page.getByText('Спасибо за обращение!')).toBeVisible()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})

test('a presentation doesn’t open while the user types', async ({ page, signIn, portal }) => {
  const answer = portal.delay('GET /api/v1/onboarding/*', 30_000)
  await page.goto('/')
  await signIn(signIns.newcomer)
  await expect(page).toHaveURL('/')
  await page.goto('/tech-support')
  const letter = page.getByLabel('Сообщение')
  await letter.click()
  await type(letter, 'Не могу ')
  const loaded = page.waitForResponse(/onboarding/)
  answer()
  await loaded
  await letter.pressSequentially('открыть урок', { delay: 50 })
  await expect(letter).toHaveValue('Не могу открыть урок')
  await letter.blur()
  await expect(page.getByText('Добро пожаловать на берег!')).toBeVisible()
})

test('a presentation seen offline is reported when the network is back', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  portal.world.presentations[0]!.slides.splice(1)
  await page.goto('/')
  await signIn(signIns.newcomer)
  await expect(page.getByText('1/1')).toBeVisible()
  await setOnline(false)
  await page.getByRole('button', { name: 'Начать обучение' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.reload()
  await expect(page.getByText('Нет соединения с интернетом').first()).toBeVisible()
  await setOnline(true)
  await expect.poll(() => portal.world.presentations[0]!.waiting).toEqual([])
})

test('a birthday greeting is shown until it is closed, which marks its notification as read', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await page.goto('/')
  await signIn(signIns.birthday)
  await expect(page.getByRole('heading', { name: 'Марина, с днём рождения!' })).toBeVisible()
  await page.getByRole('dialog').getByRole('button').first().click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.reload()
  const bell = page.getByRole('link', { name: /^Уведомления: / })
  await expect(bell).toHaveAccessibleName(/5$/)
  await expect(page.getByRole('dialog')).toBeHidden()

  await bell.click()
  const readAll = page.getByRole('button', { name: 'Отметить все как прочитанные' })
  await readAll.click()
  await expect(readAll).toHaveCount(0)
  // Also counts a notification that arrived while the page was open.
  const { notices } = portal.world
  notices.push({ ...notices.find(({ personId }) => personId === 3)!, id: 1000, status: 'sent' })
  await expect(async () => {
    await setOnline(false)
    await setOnline(true)
    await readAll.click({ timeout: 1000 })
  }).toPass()
  await page.getByRole('button', { name: 'Назад', exact: true }).click()
  await expect(bell).toHaveAccessibleName(/0$/)
})

test('statistics opened offline load when the network is back', async ({
  page,
  signIn,
  setOnline,
}) => {
  await page.goto('/login')
  await signIn()
  await expect(page).toHaveURL('/')
  await setOnline(false)
  await page.goto('/statistic')
  await expect(page.getByRole('heading', { name: 'Статистика' })).toBeVisible()
  await setOnline(true)
  await expect(page.getByText('Пройден урок').first()).toBeVisible()
  await expect(page).toHaveURL('/statistic/score')
})

test('errors of optional data aren’t shown', async ({ page, signIn, portal }) => {
  portal.fail('GET /api/v1/development_plan/progress', 500)
  await open(page, signIn, '/plans/my_plans')
  await expect(page.getByText('–', { exact: true })).toBeVisible()
  await page.waitForTimeout(400)
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})

test('a page loads its data again when the portal is back', async ({ page, signIn, portal }) => {
  const restore = portal.fail('GET /api/v1/user/1/status', 502)
  await open(page, signIn, '/profile/me')
  await expect(page.getByText('Не удалось загрузить данные')).toBeVisible()
  const status = page.getByRole('button', { name: 'Установить статус' })
  await expect(status).toBeHidden()
  restore()
  await expect(status).toBeVisible({ timeout: 15_000 })
})
