import { signIns } from '../portal/world'
import { choose, chooseFiles, expect, open, pastePicture, press, test, writeIn } from './journey'
import { installPhone } from './phone'

const lesson = { event: 'lessons/published', data: '{"id":5}' }

for (const { held, width, height, keyboard, room } of [
  { held: 'upright', width: 390, height: 844, keyboard: 340, room: 300 },
  { held: 'sideways', width: 844, height: 390, keyboard: 200, room: 60 },
]) {
  test(`a chat keeps all the room above the keyboard of a phone held ${held}, whatever it tells first`, async ({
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

test('a slow portal holds up nobody on the way to plans and 360-degree feedback, nor on the way back', async ({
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

test('a page that fills the screen leads back on an iPhone, which has no button for it', async ({
  page,
  signIn,
}) => {
  const iphone = await installPhone(page, 'ios')
  await open(page, signIn, '/news')
  await expect(page.getByRole('heading', { name: 'Новости', level: 1 })).toBeVisible()
  await iphone.openLink('com.quorvane.veltrano:///tilda/dunes')
  await expect(page.frameLocator('#tildaFrame').getByText('Дюны').first()).toBeVisible()
  await page.getByRole('button', { name: 'Назад' }).click()
  await expect(page).toHaveURL(/\/news/)
})

test('a tapped notification or link waits for its person when the session is over', async ({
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
    // Whoever is on the way to the next page by then is led to the sign-in page without a word.
    const ok = page.getByRole('alertdialog').getByRole('button', { name: 'Ok' })
    await expect(ok.or(page.getByLabel('Почта или логин'))).toBeVisible({ timeout: 20_000 })
    if (await ok.isVisible()) await ok.click()
    await expect(page).toHaveURL(/\/login/)
    await signIn(person)
    await expect(page).toHaveURL(address)
  }
})

test('whoever signs out without a network gets no more notices once there is one', async ({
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

test('what shows as done arrives though the app ends at once', async ({ page, signIn, portal }) => {
  const me = portal.world.people[0]!
  await open(page, signIn, '/profile/me')
  await page.getByRole('button', { name: 'Посмотреть фото' }).click()
  await page.getByRole('button', { name: 'Действия с фото' }).click()
  await page.getByRole('button', { name: 'Удалить фото' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Удалить' }).click()
  await expect(page.getByText('Фото удалено')).toBeVisible()
  await page.goto('/catalog/cart')
  await expect.poll(() => me.avatarId).toBeNull()

  // The later ones wait for the first one's answer.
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

test('a phone without room: files arrive all the same, saved lessons are listed, and no text keeps a picture that is lost', async ({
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

test('the phone ends its database behind the app: what is chosen and saved from then on is kept, for its person alone', async ({
  page,
  signIn,
  phone,
  portal,
}) => {
  await open(page, signIn, '/document/27')
  // iPhones do so when memory is short; the page that is open never gets it back.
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
