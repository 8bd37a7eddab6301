import { signIns } from '../portal/world'
import {
  choose,
  chooseFiles,
  expect,
  open,
  pastePicture,
  press,
  test,
  type,
  writeIn,
} from './journey'
import { installPhone } from './phone'

const lesson = { event: 'lessons/published', data: '{"id":5}' }

for (const { held, width, height, keyboard, room } of [
  { held: 'upright', width: 390, height: 844, keyboard: 340, room: 300 },
  { held: 'sideways', width: 844, height: 390, keyboard: 200, room: 60 },
]) {
  test(`a chat uses the whole height above the keyboard of a phone held ${held}`, async ({
    page,
    signIn,
    phone,
  }) => {
    await page.setViewportSize({ width, height })
    await open(page, signIn, '/messenger/open?chatId=8')
    const log = page.getByRole('log')
    await expect(log.getByText('Всегда пожалуйста').last()).toBeInViewport()
    const field = page.getByRole('dialog').getByRole('textbox')
    await field.click()
    for (const order of ['view first', 'event first'] as const) {
      await phone.keyboard(keyboard, order)
      await expect(field).toBeInViewport({ ratio: 1 })
      await expect
        .poll(() => log.evaluate(({ clientHeight }) => clientHeight))
        .toBeGreaterThan(room)
      await phone.keyboard(0, order)
    }
  })
}

test('plans and 360-degree feedback open at once on a slow portal, and "back" works', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await open(page, signIn, '/news')
  for (const { entry, tabs, first } of [
    { entry: 'План развития', tabs: 'development_plan', first: /\/plans\/my_/ },
    { entry: 'Оценка 360°', tabs: 'assessment360', first: /\/feedback360\/\w/ },
  ]) {
    const answer = portal.delay(`GET /api/v1/${tabs}/tabs`, 20_000)
    await choose(page, entry)
    await expect(page.getByRole('heading', { name: entry, level: 1 })).toBeVisible()
    answer()
    await expect(page).toHaveURL(first)
    await phone.pressBack()
    await expect(page).toHaveURL(/\/news/)
  }
})

test('a full-screen page has a back button on iPhones', async ({ page, signIn }) => {
  const iphone = await installPhone(page, 'ios')
  await open(page, signIn, '/news')
  await expect(page.getByRole('heading', { name: 'Новости', level: 1 })).toBeVisible()
  await iphone.openLink('com.quorvane.veltrano:///tilda/dunes')
  await expect(page.frameLocator('#tildaFrame').getByText('Дюны').first()).toBeVisible()
  await page.getByRole('button', { name: 'Назад' }).click()
  await expect(page).toHaveURL(/\/news/)
})

test('a tapped notification or link opens after the same user has signed in again', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await open(page, signIn, '/news')
  const tapPush = () => phone.startByPush(lesson)
  const tapLink = () => phone.openLink('com.quorvane.veltrano:///team')
  const { manager, employee } = signIns
  for (const [tap, person, address] of [
    [tapPush, manager, '/lesson/5'],
    [tapLink, manager, '/team'],
    [tapPush, employee, '/'],
  ] as const) {
    portal.world.sessions.clear()
    await tap()
    // During a page change the sign-in page opens without a message.
    const ok = page.getByRole('alertdialog').getByRole('button', { name: 'Ok' })
    await expect(ok.or(page.getByLabel('Почта или логин'))).toBeVisible({ timeout: 20_000 })
    if (await ok.isVisible()) await ok.click()
    await expect(page).toHaveURL(/\/login/)
    await signIn(person)
    await expect(page).toHaveURL(address)
  }
})

test('after signing out offline, push notifications stop when the network is back', async ({
  page,
  signIn,
  phone,
  setOnline,
}) => {
  await open(page, signIn, '/logout')
  await expect.poll(phone.receivesPushes).toBe(true)
  await setOnline(false)
  await page.getByRole('button', { name: 'Выйти' }).click()
  await page.getByRole('button', { name: 'Перейти ко входу' }).click()
  await expect(page).toHaveURL(/login/)
  await expect(page.getByLabel('Пароль', { exact: true })).toBeVisible()
  await setOnline(true)
  await expect.poll(phone.receivesPushes).toBe(false)
})

test('optimistic changes are sent although the app ends at once', async ({
  page,
  signIn,
  portal,
}) => {
  const me = portal.world.people[0]!
  await open(page, signIn, '/profile/me')
  await page.getByRole('button', { name: 'Посмотреть фото' }).click()
  await page.getByRole('button', { name: 'Действия с фото' }).click()
  await page.getByRole('button', { name: 'Удалить фото' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Удалить' }).click()
  await expect(page.getByText('Фото удалено')).toBeVisible()
  await page.goto('/catalog/cart')
  await expect.poll(() => me.avatarId).toBeNull()

  // Later changes wait for the first answer.
  portal.delay('POST /api/v1/catalog/*', 1000)
  const line = page.locator('.qv-catalog-cart-item')
  for (let i = 0; i < 3; i++) await line.getByRole('button', { name: /^Больше/ }).click()
  await expect(line).toContainText('4 x')
  await page.goto('/plans/my_plans')
  await expect.poll(() => portal.world.catalog.carts.get(1)?.[0]?.count).toBe(4)

  await page
    .getByRole('button', { name: /^Развитие на рабочем месте/ })
    .first()
    .click()
  const progress = page.getByRole('dialog').getByRole('textbox').first()
  await progress.fill('85')
  await progress.press('Tab')
  await page.goto('/plans/my_plans')
  await expect
    .poll(() => portal.requests.filter(({ path }) => path.endsWith('/updateProgress')).length)
    .toBe(1)

  await page.goto('/plans/my_goals')
  portal.delay('POST /api/v1/goals/*/updateProgress', 1000)
  const goal = page.getByRole('article').filter({ hasText: 'Поднять выручку магазина' })
  const figure = goal.getByRole('textbox', { name: 'Прогресс' })
  for (const value of ['3000000', '3500000']) {
    await figure.click()
    await figure.fill(value)
    await figure.press('Tab')
  }
  await page.goto('/settings')
  const { goals } = portal.world.developmentPlans
  await expect.poll(() => goals.some(({ progress }) => progress === 3_500_000)).toBe(true)
})

test('with a full storage files are uploaded, saved lessons are listed, and lost pictures are removed from texts', async ({
  page,
  signIn,
  phone,
  portal,
  baseURL: origin = '',
}) => {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 })
  await open(page, signIn, '/document/27')
  await chooseFiles(page.getByRole('button', { name: /^Прикрепить/ }))
  await expect(page.getByText('Смета.pdf')).toBeVisible()
  expect(portal.world.files.map(({ name }) => name)).toContain('Смета.pdf')

  const { id, title } = portal.world.lessons[0]!
  await phone.openLink(`com.quorvane.veltrano:///lesson/${id}`)
  await press(page, 'Добавить урок в сохранённое')
  await phone.openLink('com.quorvane.veltrano:///saved')
  await expect(page.getByRole('link', { name: title })).toBeVisible()

  await page.goto('/blogs/edit')
  const text = page.locator('[contenteditable=true]')
  await writeIn(text, 'Витрина')
  portal.disconnect('POST /api/tinymce/upload')
  await pastePicture(text)
  await expect(text.locator('img')).toBeVisible()
  await page.reload()
  await expect(text).toHaveText('Витрина')
  await expect(text.locator('img')).toHaveCount(0)
})

test('files and lessons are stored although the phone has closed the database, for their user only', async ({
  page,
  signIn,
  phone,
  portal,
}) => {
  await open(page, signIn, '/document/27')
  // iOS does this when memory is short, and the open connection never recovers.
  const loseDatabase = () =>
    page.evaluate(() => {
      const lost = () => {
        const error = new DOMException('Connection to the server lost', 'UnknownError')
        const request = Object.assign(new EventTarget(), { error })
        setTimeout(() => request.dispatchEvent(new Event('error')))
        return request
      }
      Object.assign(IDBFactory.prototype, { open: lost, deleteDatabase: lost })
    })
  await loseDatabase()
  const upload = portal.delay('POST /api/v1/documents/uploadFile', 60_000)
  await chooseFiles(page.getByRole('button', { name: /^Прикрепить/ }))
  await upload.received
  await page.reload()
  upload()
  await expect(page.getByText('Смета.pdf')).toBeVisible()

  const { id, title } = portal.world.lessons[0]!
  await loseDatabase()
  await phone.openLink(`com.quorvane.veltrano:///lesson/${id}`)
  await press(page, 'Добавить урок в сохранённое')
  await phone.openLink('com.quorvane.veltrano:///saved')
  await expect(page.getByRole('link', { name: title })).toBeVisible()
  await phone.openLink('com.quorvane.veltrano:///')
  portal.disconnect('POST /api/v1/favorite')
  await choose(page, 'Выйти')
  await signIn(signIns.employee)
  await expect(page).toHaveURL('/')
  await phone.openLink('com.quorvane.veltrano:///saved')
  await expect(page.getByText('Сохранённые материалы откроются')).toBeVisible()
  await expect(page.getByRole('link', { name: title })).toHaveCount(0)
})

test('above the keyboard the tools don’t cover the first line of a post', async ({
  page,
  signIn,
  phone,
}) => {
  await open(page, signIn, '/pulse')
  await page.getByRole('button', { name: 'Анна, что нового?' }).click()
  await expect(page.getByRole('textbox')).toBeFocused()
  await phone.keyboard(470)
  await type(page.getByRole('textbox'), 'Готово')
  await expect
    .poll(async () => {
      const tools = (await page.getByRole('toolbar').boundingBox())!
      const line = (await page.getByRole('textbox').locator('p').boundingBox())!
      return line.y - tools.y - tools.height
    })
    .toBeGreaterThanOrEqual(0)
})
