import { signIns } from '../portal/people'
import {
  choose,
  chooseFiles,
  expect,
  file,
  loseFiles,
  newAddress,
  open,
  test,
  type,
} from './journey'
import { inBrowser } from './phone'

test('nothing of a session reaches the next user, though requests are on their way at the sign-out', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  const lesson = portal.world.lessons[0]!
  const { pulse } = portal.world
  const post = pulse.posts.find(({ text }) => text.includes('Новая витрина'))!
  post.authorId = 1
  const comment = page.getByRole('dialog').getByRole('textbox')
  const openComments = async () => {
    await page.goto(`/lesson/${lesson.id}`)
    await page.getByRole('button', { name: 'Комментарии' }).click()
    await expect(comment).toBeEditable()
  }
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  await openComments()
  await comment.fill('Только между нами')
  await page.goto(`/lesson/${lesson.id}`)

  // The answer is late, but the portal gets the request from the right user.
  portal.delay('POST /api/v1/lesson/*', 1500)
  await page.getByRole('button', { name: /^Понравилось/ }).click()
  // The deletion is sent without waiting for the time to undo.
  await phone.openLink('com.quorvane.veltrano:///pulse')
  const own = page.getByRole('article').filter({ hasText: 'Новая витрина' }).first()
  await own.getByRole('button', { name: 'Действия с постом' }).click()
  await page.getByRole('button', { name: 'Удалить', exact: true }).click()
  await expect(page.getByRole('button', { name: 'Отменить' })).toBeVisible()
  await choose(page, 'Выйти')
  await expect(page.getByText('Забыли пароль?')).toBeVisible()
  expect(pulse.posts).not.toContain(post)
  const paths = portal.requests.map(({ path }) => path)
  const vote = paths.indexOf(`/api/v1/lesson/${lesson.id}/vote`)
  expect(vote).toBeGreaterThan(-1)
  expect(paths.indexOf('/api/v1/logout')).toBeGreaterThan(vote)

  await signIn(signIns.employee)
  await expect(page).toHaveURL('/')
  await openComments()
  await expect(comment).toHaveText('')
  await page.goto('/')
  await choose(page, 'Выйти')
  await signIn()
  await expect(page).toHaveURL('/')
  await openComments()
  await expect(comment).toHaveText('Только между нами')
})

test('after a refused token no request follows, and drafts stay', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/blogs/edit')
  const title = page.getByLabel('Заголовок')
  await title.fill('Утро на складе')
  await page.getByLabel('Краткое описание').fill('Кофе, рассвет и первый грузовик')
  const text = page.locator('[contenteditable=true]')
  await text.click()
  await type(text, 'Солнце встаёт в семь')
  // Only this request, as the notice of an earlier one would cover the button.
  portal.fail('POST /api/v1/blogs', 401)
  await page.getByRole('button', { name: 'Опубликовать' }).click()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByText('Забыли пароль?')).toBeVisible()
  await signIn()
  await expect(page).toHaveURL('/')
  await page.goto('/blogs/edit')
  await expect(title).toHaveValue('Утро на складе')
  await expect(text).toHaveText('Солнце встаёт в семь')
})

test('the offline queue is sent although its code failed to load at first', async ({
  page,
  context,
  signIn,
  setOnline,
  portal,
}) => {
  await inBrowser(page)
  const code = /\/assets\/round-[^/]*\.js$/
  const lesson = portal.world.lessons[0]!
  await open(page, signIn, `/lesson/${lesson.id}`)
  const mark = page.getByRole('button', { name: 'Добавить урок в сохранённое' })
  await expect(mark).toHaveAttribute('aria-pressed', 'false')
  await setOnline(false)
  await context.setOffline(true)
  await expect(page.getByText('Нет соединения с интернетом')).toBeVisible()
  await mark.click()
  await expect(mark).toHaveAttribute('aria-pressed', 'true')

  const lost = page.waitForEvent('requestfailed', (request) => code.test(request.url()))
  const restoreFiles = await loseFiles(page, code)
  await setOnline(true)
  await context.setOffline(false)
  await lost
  restoreFiles()
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect
    .poll(() => portal.requests.map(({ path }) => path))
    .toContain(`/api/v1/lesson/${lesson.id}/favorite`)
})

test('after an offline start the queue is sent when the network is back', async ({
  page,
  signIn,
  setOnline,
  portal,
}) => {
  const sentRequests: string[] = []
  page.on('request', (request) => void sentRequests.push(request.url()))
  const lesson = portal.world.lessons[0]!
  await open(page, signIn, `/lesson/${lesson.id}`)
  const mark = page.getByRole('button', { name: 'Добавить урок в сохранённое' })
  await expect(mark).toHaveAttribute('aria-pressed', 'false')
  await setOnline(false)
  await mark.click()
  await expect(page.getByText('Данные отправятся позже')).toBeVisible()
  await page.reload()
  await expect(page.getByText('Нет соединения с интернетом').first()).toBeVisible()
  expect(sentRequests.filter((address) => address.includes('/assets/round-'))).toEqual([])
  await setOnline(true)
  await expect
    .poll(() => portal.requests.map(({ path }) => path))
    .toContain(`/api/v1/lesson/${lesson.id}/favorite`)
})

test('a portal at a new address gets the offline queue; drafts and saved lessons stay', async ({
  page,
  signIn,
  setOnline,
  portal,
}) => {
  const { lessons, photoReports, saved, settings } = portal.world
  const [lesson] = lessons as [(typeof lessons)[0]]
  const report = photoReports.reports.find(({ title }) => title.startsWith('Новогодняя'))!
  const photos = () =>
    report.zones.flatMap((zone) => [zone, ...zone.subZones].flatMap((one) => one.photos)).length
  const words = page.getByRole('dialog').getByRole('textbox')
  const openComments = async () => {
    await page.goto(`/lesson/${lesson.id}`)
    await page.getByRole('button', { name: 'Комментарии' }).click()
    await expect(words).toBeEditable()
  }
  await open(page, signIn, `/lesson/${lesson.id}`)
  await page.getByRole('button', { name: 'Сохранённое' }).click()
  await expect.poll(() => saved.size).toBe(1)
  await openComments()
  await words.fill('Ещё подумаю')

  const before = photos()
  await page.goto(`/photoreports/my/department/1/report/${report.id}`)
  const add = page.getByRole('button', { name: /загрузить$/ }).first()
  await expect(add).toBeVisible()
  await setOnline(false)
  await add.click()
  await chooseFiles(
    page.getByRole('button', { name: 'Выбрать из галереи' }),
    file('Подвал.png', 'image/png'),
  )
  await expect(page.getByText('Не загрузилось')).toBeVisible()
  await page.goto(`/lesson/${lesson.id}`)
  await page.getByRole('button', { name: /^Понравилось/ }).click()
  await expect(page.getByText('Данные отправятся позже')).toBeVisible()

  settings.movedTo = newAddress
  await setOnline(true)
  await expect.poll(() => lesson.likes.size).toBe(1)
  await expect.poll(photos).toBe(before + 1)
  await setOnline(false)
  await page.reload()
  await expect(page.getByText('Покупатель редко приходит за предметом')).toBeVisible()
  await setOnline(true)

  await page.goto('/')
  await choose(page, 'Выйти')
  await expect(page.getByText('Забыли пароль?')).toBeVisible()
  await signIn()
  await expect(page).toHaveURL('/')
  await openComments()
  await expect(words).toHaveText('Ещё подумаю')
})

test('a portal that moves during a session and ends it: the user loses nothing, the next one gets nothing', async ({
  page,
  signIn,
  setOnline,
  portal,
}) => {
  const { lessons, settings, sessions } = portal.world
  const [lesson] = lessons as [(typeof lessons)[0]]
  const words = page.getByRole('dialog').getByRole('textbox')
  const openComments = async () => {
    await page.goto(`/lesson/${lesson.id}`)
    await page.getByRole('button', { name: 'Комментарии' }).click()
    await expect(words).toBeEditable()
  }
  await open(page, signIn, `/lesson/${lesson.id}`)
  await openComments()
  await words.fill('Ещё подумаю')
  await page.goto(`/lesson/${lesson.id}`)
  const like = page.getByRole('button', { name: /^Понравилось/ })
  await expect(like).toBeVisible()
  await setOnline(false)
  await like.click()
  await expect(page.getByText('Данные отправятся позже')).toBeVisible()
  settings.movedTo = newAddress
  sessions.clear()
  await setOnline(true)
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByText('Забыли пароль?')).toBeVisible()

  await signIn(signIns.employee)
  await expect(page).toHaveURL('/')
  await openComments()
  await expect(words).toHaveText('')
  await page.goto('/')
  await choose(page, 'Выйти')
  await expect(page.getByText('Забыли пароль?')).toBeVisible()
  expect(lesson.likes.size).toBe(0)
  await signIn()
  await expect(page).toHaveURL('/')
  await expect.poll(() => [...lesson.likes.keys()]).toEqual([1])
  await openComments()
  await expect(words).toHaveText('Ещё подумаю')
})
