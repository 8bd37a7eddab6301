import { signIns } from '../portal/people'
import { expect, open, readTo, test } from './journey'

test('a filter applies to all pages; a new one loads the list again and ignores late answers', async ({
  page,
  signIn,
  portal,
}) => {
  const statistics = portal.delay('GET /api/v1/team/statistics', 60_000)
  await open(page, signIn, '/team')
  const people = page.getByRole('article')
  await expect(page.getByRole('heading', { name: '7 сотрудников' })).toBeVisible()
  // No progress is shown before it has loaded.
  await expect(page.getByText('0% изучено', { exact: true })).toHaveCount(0)
  statistics()
  await readTo(people, 'Марина Белкина')

  const answer = portal.delay('GET /api/v1/team/members', 60_000)
  await page.getByRole('button', { name: 'Фильтры', exact: true }).click()
  await page.getByPlaceholder('Имя или фамилия').fill('Белкина')
  await page.getByRole('button', { name: 'Применить' }).click()
  await page.getByRole('button', { name: 'Фильтры', exact: true }).click()
  await page.getByRole('button', { name: 'Сбросить фильтры' }).click()
  await page.getByLabel('Только с проблемами').check()
  await page.getByRole('button', { name: 'Применить' }).click()
  answer()
  await expect(page.getByRole('heading', { name: '7 сотрудников' })).toBeVisible()
  for (const name of ['Марина Белкина', 'Светлана Крылова']) await readTo(people, name)
  const sentRequests = portal.requests.filter(({ path }) => path === '/api/v1/team/members')
  expect(sentRequests.some(({ query }) => query.get('name') === 'Белкина')).toBe(true)
  const { query } = sentRequests.at(-1)!
  expect(Number(query.get('page'))).toBeGreaterThan(1)
  expect([query.get('name'), query.get('issues')]).toEqual([null, 'true'])
})

test('a manager sees a member’s materials and assigns a test again', async ({
  page,
  signIn,
  portal,
  phone,
  setOnline,
}) => {
  await open(page, signIn, '/team/173')
  await page.getByRole('link', { name: 'Илья Воронцов' }).click()
  await expect(page.getByRole('tab', { name: 'Уроки' })).toBeVisible()
  const openLessons = portal.fail('GET /api/v1/team/173/user/2', 403, { message: 'Уроки закрыты' })
  await page.getByRole('tab', { name: 'Уроки' }).click()
  await expect(page.getByText('Уроки закрыты')).toBeVisible()
  openLessons()
  await page.getByRole('tab', { name: 'Тесты' }).click()
  await expect(page).toHaveURL('/team/173/user/2?category=test')

  const failed = page.getByRole('article').filter({ hasText: 'Просрочен' }).first()
  const title = (await failed
    .getByText(/^(?!Требует внимания)[А-Я]/)
    .first()
    .textContent())!
  const row = page.getByRole('article').filter({ hasText: title })
  const restore = portal.fail('GET /api/v1/team/173/user/2/assign/*', 403, {
    message: 'Назначать может только руководитель',
  })
  const assign = async () => {
    await row.getByRole('button', { name: /^Назначить/ }).click()
    await page.getByRole('button', { name: 'Назначить', exact: true }).click()
  }
  await assign()
  await expect(page.getByText('Назначать может только руководитель')).toBeVisible()
  await expect(row).toContainText('Просрочен')
  restore()
  // Offline the assignment waits, and the row is updated later.
  await setOnline(false)
  await assign()
  await expect(row).toContainText('Просрочен')
  await setOnline(true)
  await expect(row).toContainText('Не начат')
  // After a lost answer the assignment isn't repeated.
  const calls = () => portal.requests.filter(({ path }) => path.includes('/user/2/assign/')).length
  const before = calls()
  portal.world.team.assigned.clear()
  await page.reload()
  await expect(row).toContainText('Просрочен')
  portal.loseAnswer('GET /api/v1/team/173/user/2/assign/*')
  await assign()
  await expect(row).toContainText('Не начат')
  expect(calls()).toBe(before + 1)

  await page.getByPlaceholder('Поиск').fill('сервис')
  await expect(page.getByRole('article').filter({ hasText: 'Стандарты сервиса' })).toBeVisible()
  await expect(page.getByRole('article')).toHaveCount(1)

  await phone.openLink('http://localhost:8200/team/173/user/2/type/dialog')
  await expect(page.getByRole('tab', { name: 'Диалоги' })).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByPlaceholder('Поиск')).toBeEmpty()
  await expect(page.getByRole('article').filter({ hasText: 'Разговор о графике' })).toBeVisible()
})

test('"current department only" stays after visiting a member, not for other departments', async ({
  page,
  signIn,
}) => {
  await open(page, signIn, '/team/160')
  await page.getByLabel('Только текущий отдел').check()
  await expect(page.getByRole('heading', { name: '1 сотрудник', exact: true })).toBeVisible()
  await page.getByRole('link', { name: /Магазин «Маяк»/ }).click()
  await expect(page.getByRole('heading', { name: 'Магазин «Маяк»' })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('heading', { name: '14 сотрудников' })).toBeVisible()
  await expect(page.getByLabel('Только текущий отдел')).not.toBeChecked()
})

test('offline a loaded team is shown, another one says why it is missing', async ({
  page,
  signIn,
  setOnline,
}) => {
  await open(page, () => signIn(signIns.administrator), '/team')
  const department = page.getByRole('link', { name: /Обучение и развитие персонала/ })
  await expect(department).toBeVisible()
  await setOnline(false)
  await department.click()
  await expect(page.getByRole('heading', { name: 'Нет соединения с интернетом' })).toBeVisible()
  await page.goBack()
  await expect(department).toBeVisible()
})
