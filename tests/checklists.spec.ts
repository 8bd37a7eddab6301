import type { Page } from '@playwright/test'
import { signIns } from '../portal/people'
import { choose, chooseFiles, expect, file, open, press, secondWindow, test } from './journey'

/** Begins a checklist on the page of a colleague. */
async function begin(page: Page) {
  await press(page, 'Аттестовать')
  await page.getByRole('option', { name: 'Обслуживание покупателя' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Аттестовать' }).click()
}

const attach = (page: Page, name: string) =>
  chooseFiles(page.getByRole('button', { name: 'Загрузите файл' }), file(name))

test('a colleague is certified, half of it offline', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  const { exams } = portal.world.checklists
  const before = exams.length

  await page.goto('/')
  await signIn()
  await choose(page, 'Чек-листы')
  await page.getByRole('tab', { name: 'Назначенные' }).click()
  await page.getByRole('link', { name: 'Айгуль Асанова' }).click()
  await press(page, 'Аттестовать')
  await page.getByRole('option', { name: 'Обслуживание покупателя' }).click()
  // A double click and a lost answer begin one checklist only.
  const begins = 'POST /api/v1/checklist/user/14/create/1'
  const answer = portal.delay(begins, 60_000)
  portal.loseAnswer(begins)
  await page.getByRole('dialog').getByRole('button', { name: 'Аттестовать' }).dblclick()
  await answer.received
  // Another evaluator begins the same one at this moment.
  exams.push({ ...exams[3]!, id: 200, userId: 14, start: new Date(Date.now() + 60_000) })
  answer()

  // A double tap chooses the answer; it doesn't clear it again.
  await page.getByText('Да', { exact: true }).dblclick()
  await page.getByPlaceholder('Добавьте комментарий').fill('Улыбается каждому')
  await expect(page.getByText('Ответы сохранены')).toBeVisible()
  expect(exams).toHaveLength(before + 2)

  // The checklist is listed and can be continued offline, too.
  await setOnline(false)
  await press(page, 'Назад')
  await page.getByRole('link', { name: 'Айгуль Асанова' }).click()
  const begun = page.locator(`a[href="/checklists/detail/${exams.at(-1)!.id}/user/14"]`)
  await expect(page.getByRole('article').filter({ has: begun })).toContainText('Начат ')
  await begun.click()
  await expect(page.getByPlaceholder('Добавьте комментарий')).toHaveValue('Улыбается каждому')
  await page.getByText('Бюджет').click()
  await page.getByRole('button', { name: 'Раздел 2' }).click()
  await page.getByText('Частично', { exact: true }).click()
  await page.getByPlaceholder('Ответьте своими словами').fill('Знает <b>каждую</b> ткань')
  await page.getByRole('button', { name: 'Раздел 1' }).click()
  await page.getByRole('button', { name: 'Раздел 2' }).click()
  await expect(page.getByPlaceholder('Ответьте своими словами')).toHaveValue(/каждую/)
  await attach(page, 'Зона.pdf')
  await expect(page.getByText('Загрузить ещё раз')).toBeVisible()
  // The upload continues after turning to another block.
  await page.getByRole('button', { name: 'Раздел 1' }).click()
  await expect(page.getByPlaceholder('Добавьте комментарий')).toHaveValue('Улыбается каждому')
  await expect(page.getByText('Ответы ещё не сохранены')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Опубликовать' })).toBeDisabled()

  await setOnline(true)
  await expect(page.getByText('Ответы сохранены')).toBeVisible()
  await press(page, 'Опубликовать')
  await expect(page.getByText('изменить чек-лист не получится')).toBeVisible()
  const restore = portal.fail('POST /api/v1/checklist/*', 503)
  await press(page, 'Опубликовать')
  await expect(page.getByText('Не удалось отправить')).toBeVisible()
  restore()
  portal.loseAnswer('POST /api/v1/checklist/*', { times: 1 })
  await press(page, 'Опубликовать')

  await expect(page).toHaveURL(/\/checklists\/preview\/\d+\/user\/14$/)
  await expect(page.getByText('7 / 11')).toBeVisible()
  await expect(page.getByText('Знает <b>каждую</b> ткань')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Зона.pdf' })).toBeVisible()
  await press(page, 'Назад')
  await expect(page.getByRole('tab', { name: 'Назначенные' })).toHaveAttribute(
    'aria-selected',
    'true',
  )
  // Within an article: the page that is being left has the same link.
  await expect(
    page.getByRole('article').getByRole('link', { name: 'Айгуль Асанова' }),
  ).toBeVisible()
})

test('answers given while the portal is down survive a restart and are sent', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/checklists/team/14')
  await begin(page)
  const comment = page.getByPlaceholder('Добавьте комментарий')
  await expect(comment).toBeVisible()
  const restore = portal.fail('POST /api/v1/checklist/*', 504)
  await comment.fill('Темно и сыро')
  await expect(page.getByText('Ответы ещё не сохранены')).toBeVisible()
  const form = page.url()
  await page.goto('/')
  restore()
  const { exams } = portal.world.checklists
  const comments = () => [...exams.at(-1)!.answers.values()].map((answer) => answer.comment)
  await expect.poll(comments, { timeout: 20_000 }).toContain('Темно и сыро')
  await page.goto(form)
  await expect(comment).toHaveValue('Темно и сыро')
})

test('a checklist can be published after another window has sent its answers', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await open(page, signIn, '/checklists/team/14')
  await press(page, 'Аттестовать')
  await page.getByRole('option', { name: 'Открытие смены' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Аттестовать' }).click()
  const yes = page.getByText('Да', { exact: true })
  await expect(yes).toHaveCount(2)
  const other = await secondWindow(page, portal)
  await other.window.goto('/')
  await expect(other.window.getByRole('button', { name: 'Меню' })).toBeVisible()
  await phone.network(false)
  await yes.first().click()
  await yes.last().click()
  await expect(page.getByText('Ответы ещё не сохранены')).toBeVisible()
  await other.phone.network(false)
  await other.phone.network(true)
  await expect(page.getByText('Ответы сохранены')).toBeVisible()
  await phone.network(true)
  await expect(page.getByRole('button', { name: 'Опубликовать' })).toBeEnabled()
  // "Back" doesn't return to the form, though the user had left it before the answer.
  const answer = portal.delay('POST /api/v1/checklist/*', 60_000)
  await press(page, 'Опубликовать')
  await press(page, 'Опубликовать')
  await answer.received
  await phone.tapPush({ event: 'push/manual', data: '{}' })
  await expect(page).toHaveURL('/')
  answer()
  await expect.poll(() => portal.world.checklists.exams.at(-1)!.status).toBe('complete')
  await phone.pressBack()
  await expect(page).toHaveURL(/\/checklists\/preview\/\d+\/user\/14$/)
})

test('a checklist continues after a restart offline', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/checklists/assigned')
  await page.getByRole('link', { name: 'Айгуль Асанова' }).click()
  await begin(page)
  const comment = page.getByPlaceholder('Добавьте комментарий')
  await comment.fill('Улыбается каждому')
  await expect(page.getByText('Ответы сохранены')).toBeVisible()
  await setOnline(false)
  await page.getByRole('button', { name: 'Раздел 2' }).click()
  await attach(page, 'Зона.pdf')
  await page.getByPlaceholder('Ответьте своими словами').fill('Темно и сыро')

  await page.goto('/')
  await choose(page, 'Чек-листы')
  await page.getByRole('tab', { name: 'Назначенные' }).click()
  await page.getByRole('link', { name: 'Айгуль Асанова' }).click()
  const { exams } = portal.world.checklists
  await page.locator(`a[href="/checklists/detail/${exams.at(-1)!.id}/user/14"]`).click()
  await expect(comment).toHaveValue('Улыбается каждому')
  await page.getByRole('button', { name: 'Раздел 2' }).click()
  await expect(page.getByPlaceholder('Ответьте своими словами')).toHaveValue('Темно и сыро')
  await setOnline(true)
  await expect(page.getByText('Ответы сохранены')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Удалить Зона.pdf' })).toBeVisible()
})

test('a refused file stays visible in its checklist until it is replaced', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/checklists/team/14')
  await begin(page)
  await page.getByRole('button', { name: 'Раздел 2' }).click()
  const restore = portal.fail('POST /api/v1/checklist/file/upload', 413)
  await attach(page, 'Зал.png')
  await expect(page.getByText('Портал не принял файл')).toBeVisible()
  restore()
  // The refusal survives a restart.
  await page.goto(page.url().replace(/\?.*/, ''))
  await page.getByRole('button', { name: 'Показать' }).click()
  const reason = page.getByText('Файл слишком большой')
  await expect(reason).toBeVisible()
  await attach(page, 'Зона.png')
  await expect(page.getByText('Ответы сохранены')).toBeVisible()
  await expect(reason).toBeHidden()
})

test('an employee reads their result', async ({ page, signIn, phone }) => {
  await page.goto('/')
  await signIn(signIns.employee)
  await choose(page, 'Чек-листы')
  await expect(page).toHaveURL('/checklists/my')
  await expect(page.getByRole('tab')).toHaveCount(1)
  await page.getByPlaceholder('Поиск').fill('касса')
  await expect(page.getByText('ничего не найдено')).toBeVisible()
  await page.getByPlaceholder('Поиск').fill('обслуж')
  await page.getByRole('link', { name: 'Обслуживание покупателя' }).click()
  await expect(page.getByText('10 / 10')).toBeVisible()
  // The list is in the history only once.
  await press(page, 'Назад')
  await expect(page).toHaveURL('/checklists/my')
  await expect(page.getByPlaceholder('Поиск')).toHaveValue('обслуж')
  await page.goBack()
  await expect(page).toHaveURL('/')

  await phone.tapPush({ event: 'checklist.create', data: '{}' })
  await expect(page).toHaveURL('/checklists/my')
  const url = 'http://localhost:8200/checklist/preview/105/user/2'
  await phone.tapPush({ event: 'checklist.exam', data: JSON.stringify({ url }) })
  await expect(page).toHaveURL('/checklists/preview/105/user/2')
})
