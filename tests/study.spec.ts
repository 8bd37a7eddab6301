import { expect, open, readTo, test } from './journey'

test('the filter applies to all pages of a list; closing its window changes nothing', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  // A tab of home that is no category here opens the first one.
  await open(page, signIn, '/')
  await page.getByRole('button', { name: 'Смотреть обязательное' }).click()
  const shown = page.locator('[role=tabpanel]:not([inert])')
  await expect(shown.getByRole('heading', { name: 'Все уроки' })).toBeVisible()
  const requests = () => portal.requests.filter(({ path }) => path.startsWith('/api/v1/my_study'))

  await shown.getByRole('button', { name: 'Категории' }).click()
  const before = requests().length
  await page.getByLabel('Товар').check()
  await phone.pressBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(shown.getByRole('button', { name: 'Категории', exact: true })).toBeVisible()
  expect(requests()).toHaveLength(before)

  await shown.getByRole('button', { name: 'Категории' }).click()
  await page.getByLabel('Сервис и покупатели').check()
  await page.getByLabel('Товар').check()
  await page.getByRole('button', { name: 'Применить' }).click()
  await expect(shown.getByRole('button', { name: 'Категории • 2' })).toBeVisible()
  await expect(shown.getByRole('link', { name: 'Действия при пожаре' })).toHaveCount(0)
  await expect(async () => {
    await shown.getByRole('listitem').last().scrollIntoViewIfNeeded()
    expect(requests().at(-1)!.path).toMatch(/lesson\/page\/\d/)
  }).toPass()
  expect(requests().at(-1)!.query.getAll('category[]')).toEqual(['2', '3'])

  await page.getByRole('tab', { name: 'Диалоги' }).click()
  await expect(page).toHaveURL('/study?category=dialog')
  await readTo(shown.getByRole('listitem'), 'Звонок поставщику')
})

test('a completed lesson shows as completed on return to the list', async ({ page, signIn }) => {
  await open(page, signIn, '/study')
  const lesson = await readTo(
    page.getByRole('listitem'),
    /Как рассказать о товаре(?!\. Часть).*Контрольный вопрос/s,
  )
  await lesson.getByRole('link').click()
  await page.getByText('С вопроса, для какого дома вещь').click()
  await page.getByRole('button', { name: 'Ответить' }).click()
  await expect(page.getByText('Правильный ответ!')).toBeVisible()
  await page.goBack()
  await readTo(page.getByRole('listitem'), /Как рассказать о товаре(?!\. Часть).*Пройден/s)
})
