import type { Locator, Page } from '@playwright/test'
import type { Portal } from '../portal'
import { choose, chooseFiles, expect, open, press, secondWindow, test, writeIn } from './journey'

const photo = (name: string, mimeType = 'image/png') => ({
  name,
  mimeType,
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
})

const block = (page: Page, title: string) =>
  page.locator('section[id^=subzone]').filter({ has: page.getByRole('heading', { name: title }) })

const photos = (page: Page, title: string) =>
  block(page, title).getByRole('button', { name: /^(Новое|На доработке|Исправлено|Принято)/ })

async function take(page: Page, title: string, ...files: ReturnType<typeof photo>[]) {
  await block(page, title)
    .getByRole('button', { name: /загрузить$/ })
    .click()
  await chooseFiles(page.getByRole('button', { name: 'Выбрать из галереи' }), files)
}

const upload = 'POST /api/v1/photo-report/reports/*'

/** Chooses a photo whose upload fails while the portal is down. Afterwards the portal works again. */
async function takeWithoutPortal(page: Page, portal: Portal, signIn: () => Promise<void>) {
  const report = portal.world.photoReports.reports.find(({ title }) =>
    title.startsWith('Новогодняя'),
  )!
  const address = `/photoreports/my/department/1/report/${report.id}`
  await open(page, signIn, address)
  const restore = portal.fail(upload, 504)
  const title = await page.locator('section[id^=subzone] h3').first().innerText()
  await take(page, title, photo('Подвал.png'))
  await expect(page.getByText('Не загрузилось')).toBeVisible()
  restore()
  return { report, address, title }
}

test('a report is created, filled with photos and deleted, also offline and with lost answers', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Фотоотчёты')
  await expect(page).toHaveURL('/photoreports/my')
  await page.getByRole('link', { name: 'Магазин «Маяк»' }).click()

  await page.getByRole('button', { name: 'Создать фотоотчёт' }).click()
  const form = page.getByRole('dialog', { name: 'Создать фотоотчёт' })
  const name = form.getByLabel('Название фотоотчёта')
  const template = async (title: string) => {
    await form.getByRole('combobox').click()
    await page.getByRole('option', { name: title }).click()
  }
  await template('Готовность магазина к открытию')
  await expect(form.getByText('1 день')).toBeVisible()
  await template('Выкладка торгового зала')
  await expect(name).toHaveValue('Выкладка торгового зала')
  await name.fill('Витрина к празднику')
  const restore = portal.fail('POST /api/v1/photo-report/departments/*', 400, { message: 'Рано' })
  await form.getByRole('button', { name: 'Создать' }).click()
  await page.getByRole('alertdialog').getByRole('button').last().click()
  restore()
  await expect(name).toHaveValue('Витрина к празднику')
  // The report and the first photos are saved, but the answers are lost.
  const answer = portal.loseAnswer('POST /api/v1/photo-report/*')
  await form.getByRole('button', { name: 'Создать' }).click()
  await expect(page.getByRole('heading', { level: 1, name: 'Витрина к празднику' })).toBeVisible()

  // Files that aren't photos are skipped.
  await take(page, 'Фото зоны', photo('a.png'), photo('b.png'), photo('c.pdf', 'application/pdf'))
  await expect(page.getByText('Формат 1 файла не подходит')).toBeVisible()
  await expect(photos(page, 'Фото зоны')).toHaveCount(2)
  answer()
  const begun = portal.world.photoReports.reports.filter(({ title }) =>
    title.startsWith('Витрина к'),
  )
  expect(begun.map(({ zones }) => zones[0]!.photos.length)).toEqual([2])
  // The report is listed and opens offline, too.
  await setOnline(false)
  await page.getByRole('button', { name: 'Назад', exact: true }).last().click()
  await page.getByRole('link', { name: 'Витрина к празднику' }).click()
  await expect(photos(page, 'Фото зоны')).toHaveCount(2)
  await setOnline(true)

  const repair = portal.disconnect(upload)
  await take(page, 'Вывеска и витрина', photo('d.png'))
  await expect(page.getByText('Не загрузилось')).toBeVisible()
  // The photos survive a restart.
  await page.reload()
  await expect(page.getByText('Не загрузилось')).toBeVisible()
  await setOnline(false)
  await page.goBack()
  await page.goForward()
  await expect(page.getByText('Не загрузилось')).toBeVisible()
  repair()
  await setOnline(true)
  await expect(photos(page, 'Вывеска и витрина')).toHaveCount(1)
  await expect(page.getByText('Не загрузилось')).toBeHidden()

  // The menu item has the same text as its button.
  const remove = page.getByRole('button', { name: 'Удалить фотоотчёт' })
  await remove.click()
  await expect(remove).toHaveCount(2)
  await remove.last().click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Удалить' }).click()
  await expect(page).toHaveURL('/photoreports/my/department/1')
  await expect(page.getByRole('link', { name: 'Новогодняя выкладка' })).toBeVisible()
  await expect(page.getByRole('link', { name: 'Витрина к празднику' })).toBeHidden()
  // The list is in the history only once.
  await page.goBack()
  await page.getByRole('link', { name: 'Магазин «Маяк»' }).click()

  // The filter stays on return from a report.
  await page.getByRole('button', { name: 'Статус фотоотчёта' }).click()
  await page.getByRole('button', { name: 'Завершён' }).click()
  await expect(page.getByRole('link', { name: 'Новогодняя выкладка' })).toBeHidden()
  const completed = page.getByRole('link', { name: 'Выкладка зала' }).first()
  await completed.click()
  await page.getByRole('button', { name: 'Назад', exact: true }).last().click()
  await expect(completed).toBeVisible()
  await expect(page.getByRole('link', { name: 'Новогодняя выкладка' })).toBeHidden()

  // "Back" keeps a search, though another tab was opened after it.
  await page.goBack()
  const search = page.getByPlaceholder('Поиск')
  await search.fill('ма')
  await page.getByRole('tab').last().click()
  await page.getByRole('main').getByRole('link').first().click()
  await expect(page).toHaveURL(/department/)
  await page.goBack()
  await expect(search).toHaveValue('ма')

  // An unknown tab redirects to the first one.
  await page.goto('/photoreports/gone')
  await expect(page).toHaveURL('/photoreports/my')
})

test('an open report is there again after a restart offline', async ({
  page,
  signIn,
  setOnline,
}) => {
  await open(page, signIn, '/photoreports/my')
  await page.getByRole('link', { name: 'Магазин «Маяк»' }).click()
  await page.getByRole('link', { name: 'Новогодняя выкладка' }).click()
  await expect(block(page, 'Вывеска и витрина')).toBeVisible()
  const before = await photos(page, 'Вывеска и витрина').count()
  await setOnline(false)

  await page.goto('/')
  await choose(page, 'Фотоотчёты')
  await page.getByRole('link', { name: 'Магазин «Маяк»' }).click()
  await page.getByRole('link', { name: 'Новогодняя выкладка' }).click()
  await expect(photos(page, 'Вывеска и витрина')).toHaveCount(before)
  await take(page, 'Вывеска и витрина', photo('a.png'))
  await setOnline(true)
  await expect(photos(page, 'Вывеска и витрина')).toHaveCount(before + 1)
})

test('the browser’s “back” closes an open photo, then leaves the report', async ({
  page,
  signIn,
}) => {
  await open(page, signIn, '/photoreports/my')
  await page.getByRole('link', { name: 'Магазин «Маяк»' }).click()
  await page.getByRole('link', { name: 'Новогодняя выкладка' }).click()
  await photos(page, 'Вывеска и витрина').first().click()
  await expect(page).toHaveURL(/photo=/)
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page).toHaveURL(/\/report\/\d+$/)
  await page.goBack()
  await expect(page).toHaveURL('/photoreports/my/department/1')
  await page.goBack()
  await expect(page).toHaveURL('/photoreports/my')
  // An address with a deleted photo leads to its report.
  await page.goto('/photoreports/my/department/1/report/101?photo=1')
  await expect(page.getByText('Не найдено')).toBeVisible()
  await expect(page).toHaveURL(/\/report\/101$/)
})

test('photos are filtered, judged one by one and commented on', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  const report = portal.world.photoReports.reports.find(({ title }) => title.startsWith('Зимняя'))!
  // The matching photos aren't on the first page.
  const stored = report.zones[0]!.photos
  const others = Array.from({ length: 11 }, (_, i) => ({ ...stored[0]!, id: 9000 + i }))
  stored.splice(10, 0, ...others.map((photo) => ({ ...photo, status: 'accepted' as const })))
  await open(page, signIn, `/photoreports/inspect/department/2/report/${report.id}?status=new`)

  // Further pages are filtered, too.
  const own = photos(page, 'Фото зоны')
  const more = block(page, 'Фото зоны').getByRole('button', { name: 'Показать ещё' })
  await expect(async () => {
    await more.click()
    await expect(own).toHaveCount(12, { timeout: 1000 })
  }).toPass()
  const all = report.zones.flatMap((zone) =>
    [zone, ...zone.subZones].flatMap(({ photos }) => photos),
  )
  const inView = () =>
    all.find(({ id }) => new URL(page.url()).searchParams.get('photo') === `${id}`)!

  await own.first().click()
  const dialog = page.getByRole('dialog', { name: 'Фото' })
  // Criteria are formatted.
  await expect(dialog.getByText('по планограмме', { exact: true })).toBeVisible()
  await dialog.getByText('Ценники на месте').click()
  const restore = portal.fail('POST /api/v1/photo-report/photo/*', 403, { message: 'Не сейчас' })
  await dialog.getByRole('button', { name: 'На доработку' }).click()
  await expect(page.getByText('Не сейчас')).toBeVisible()
  await expect(dialog.getByRole('checkbox', { name: /Ценники/ })).toBeChecked()
  restore()
  // The evaluation is saved, but the answer is lost.
  const answer = portal.loseAnswer('POST /api/v1/photo-report/photo/*')
  await dialog.getByRole('button', { name: 'На доработку' }).click()
  await expect(dialog.getByText('Отправлено на доработку')).toBeVisible()
  answer()
  expect([...inView().marks!]).toEqual([2])
  await expect(dialog.getByText('Выполнено:', { exact: true }).locator('..')).toContainText(
    'Ценники на месте',
  )
  // The next photo leaves an unsent change as it is.
  await dialog.getByRole('button', { name: 'Изменить оценку' }).click()
  await dialog.getByText('Полки').click()
  await dialog.getByRole('button', { name: 'Следующее фото' }).click()
  await expect(dialog.getByText('Отправлено на доработку')).toBeHidden()
  await dialog.getByRole('button', { name: 'Предыдущее фото' }).click()
  await expect(dialog.getByText('Отправлено на доработку')).toBeVisible()
  await dialog.getByRole('button', { name: 'Изменить оценку' }).click()
  await expect(dialog.getByRole('checkbox', { name: /Полки/ })).toBeChecked()

  await dialog.getByRole('tab', { name: 'Комментарии' }).click()
  const field = dialog.locator('[contenteditable=true]')
  await field.fill('Поправьте свет')
  // A push opens another page; "back" returns to the photo and the draft.
  await phone.tapPush({ event: 'push/manual', data: '{}' })
  await expect(page).toHaveURL('/')
  await phone.pressBack()
  await expect(field).toHaveText('Поправьте свет')
  // "Back" closes the window, not the draft.
  const address = page.url()
  await phone.pressBack()
  await expect(dialog).toBeHidden()
  await page.goto(address)
  await expect(field).toHaveText('Поправьте свет')
  await phone.pressBack()
  await own.first().click()
  await dialog.getByRole('tab', { name: 'Комментарии' }).click()
  const repair = portal.fail('GET /api/v1/photo-report/photo/*', 502)
  await dialog.getByRole('button', { name: 'Следующее фото' }).click()
  const again = dialog.getByRole('button', { name: 'Обновить' })
  await expect(again).toBeVisible()
  repair()
  await expect(again).toBeHidden()
  // The draft belongs to its photo.
  await expect(field).toHaveText('')
  await field.fill('Поправьте свет')
  await field.press('End')
  const finishUpload = portal.delay('POST /api/v1/photo-report/photo/*', 60_000)
  await dialog.getByRole('button', { name: 'Отправить' }).click()
  // Typing is blocked during the request, but not at the next photo.
  await page.keyboard.press('!')
  await expect(field).toHaveText('Поправьте свет')
  await dialog.getByRole('button', { name: 'Следующее фото' }).click()
  await expect(field).toHaveText('')
  await writeIn(field, 'И здесь')
  await dialog.getByRole('button', { name: 'Предыдущее фото' }).click()
  await expect(field).toHaveText('Поправьте свет')
  finishUpload()
  await expect(dialog.getByRole('article').filter({ hasText: 'Поправьте свет' })).toBeVisible()
  expect(inView().history[0]!.text).toContain('Поправьте свет')

  // With a photo sent back, the report can be sent back, too.
  await dialog.getByRole('button', { name: 'Закрыть' }).click()
  await expect(page).toHaveURL(/report\/\d+\?status=new$/)
  const readTo = (tile: Locator) =>
    expect(async () => {
      if (!(await tile.isVisible())) await more.click({ timeout: 1000 })
      await expect(tile).toBeVisible({ timeout: 1000 })
    }).toPass()
  await readTo(own.filter({ hasText: '1' }))
  await page.getByRole('button', { name: 'Отправить на доработку' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Отправить' }).click()
  await expect(page).toHaveURL(/report\/\d+$/)
  await readTo(own.filter({ hasText: 'На доработке' }).first())
})

test('a changed comment is saved, though its photo is left meanwhile', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  const report = portal.world.photoReports.reports.find(({ id }) => id === 130)!
  const comments = report.zones
    .flatMap((zone) => [zone, ...zone.subZones].flatMap(({ photos }) => photos))
    .flatMap(({ history }) => history.filter(({ text }) => text))
  for (const comment of comments) comment.authorId = 1
  await open(page, signIn, '/photoreports/my/department/1/report/130')
  await page
    .getByRole('button', { name: /^На доработке/ })
    .first()
    .click()
  const dialog = page.getByRole('dialog', { name: 'Фото' })
  await dialog.getByRole('tab', { name: /Комментарии/ }).click()
  const field = dialog.locator('[contenteditable=true]')
  await press(page, 'Изменить')
  await field.fill('Поправим завтра')
  const answer = portal.delay('PATCH /api/v1/photo-report/comment/*', 60_000)
  await press(page, 'Сохранить')
  await answer.received
  await phone.tapPush({ event: 'push/manual', data: '{}' })
  await expect(page).toHaveURL('/')
  await phone.pressBack()
  await press(page, 'Изменить')
  await expect(field).toHaveText('Поправим завтра')
  answer()
  // The former text isn't offered for editing.
  await expect(field).toHaveText('')

  // The photo is closed while the change is compared with the portal's comment.
  await press(page, 'Изменить')
  await field.fill('Уже поправили')
  const compare = portal.delay('GET /api/v1/photo-report/photo/*/comments', 60_000)
  await press(page, 'Сохранить')
  await compare.received
  await dialog.getByRole('button', { name: 'Закрыть' }).first().click()
  await expect(dialog).toBeHidden()
  compare()
  await expect.poll(() => comments.map(({ text }) => text).join()).toContain('Уже поправили')
})

test('a new version of a photo is sent once, even if its window is closed meanwhile', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await open(page, signIn, '/photoreports/my/department/1/report/130')
  const sentBack = page.getByRole('button', { name: /^На доработке/ })
  await sentBack.first().click()
  const dialog = page.getByRole('dialog', { name: 'Фото' })
  const comments = dialog.getByRole('tab', { name: /Комментарии/ })
  await comments.click()
  await dialog.getByRole('button', { name: 'Нажмите, чтобы загрузить' }).click()
  await chooseFiles(page.getByRole('button', { name: 'Выбрать из галереи' }), photo('Новая.png'))
  const finishUpload = portal.delay('POST /api/v1/photo-report/photo/*', 60_000)
  const confirm = dialog.getByRole('button', { name: 'Подтвердить исправление' })
  await confirm.click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Отправить' }).click()
  await phone.pressBack()
  await dialog.getByRole('button', { name: 'Закрыть' }).first().click()
  await sentBack.first().click()
  await comments.click()
  await expect(dialog.locator('.fix-block')).toHaveAttribute('inert')
  finishUpload()
  await expect(confirm).toHaveCount(0)
})

test('interrupted uploads continue after a restart, once, even with several windows', async ({
  page,
  signIn,
  portal,
}) => {
  const { report, address, title } = await takeWithoutPortal(page, portal, signIn)
  const taken = () => report.zones.flatMap(({ photos }) => photos).map(({ image }) => image.name)
  const count = () => taken().filter((name) => name.startsWith('Подвал')).length
  const finishUpload = portal.delay(upload, 60_000)
  await page.goto('/settings')
  await finishUpload.received
  const { window } = await secondWindow(page, portal)
  await window.goto(address)
  await expect(window.getByText('Загрузка', { exact: true })).toBeVisible()
  finishUpload()
  await expect(window.getByText('Загрузка', { exact: true })).toBeHidden()
  expect(count()).toBe(1)
  await page.goto(address)
  await expect(photos(page, title).first()).toBeVisible()
  expect(count()).toBe(1)
})

test('a photo that can’t be uploaded is reported and stays visible until it is removed', async ({
  page,
  signIn,
  portal,
}) => {
  const { report, address, title } = await takeWithoutPortal(page, portal, signIn)
  const allow = portal.fail(upload, 413)
  await page.goto('/settings')
  await expect(page.getByText(`${report.title}: Файл слишком большой`)).toBeVisible()
  allow()

  await page.goto(`${address}?zone=${report.zones.at(-1)!.id}`)
  await page.getByRole('tab', { name: 'Не загружено' }).click()
  const refused = page.getByRole('listitem').filter({ hasText: 'Файл слишком большой' })
  await refused.getByRole('button', { name: 'Закрыть' }).click()
  await expect(page.getByRole('tab', { name: 'Не загружено' })).toBeHidden()
  await page.reload()
  await expect(block(page, title)).toBeVisible()
  await expect(refused).toBeHidden()
})
