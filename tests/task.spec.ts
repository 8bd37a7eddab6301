import { chooseFiles, expect, file, test } from './journey'

test('a returned task is answered again; the draft survives leaving and refusals', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  // Links from a quest contain the id that the task has there.
  await page.goto('/task/17712')
  await expect(page).toHaveURL('/task/3')
  const begin = page.getByRole('button', { name: 'Взяться за задание' })
  // The page is remounted for the new address.
  await expect(begin).toHaveCount(1)
  await begin.click()
  await page.getByRole('textbox').fill('Вход, касса, полка с пледами')
  await phone.pressBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await begin.click()
  await expect(page.getByRole('textbox')).toHaveText('Вход, касса, полка с пледами')

  // An answer isn't sent without its file, which survives a restart.
  const restoreUpload = portal.fail('POST /api/v1/task/uploadFile', 503)
  await chooseFiles(page.getByRole('button', { name: 'Файл' }), file('plan.pdf'))
  await expect(page.getByText('Загрузить ещё раз')).toBeVisible()
  await page.getByRole('button', { name: 'Отправить' }).click()
  await expect(page.getByText('Не все файлы загрузились')).toBeVisible()
  restoreUpload()
  await page.reload()
  await begin.click()
  await expect(page.getByRole('textbox')).toHaveText('Вход, касса, полка с пледами')
  await expect(page.getByRole('button', { name: 'Файлы • 1' })).toBeVisible()

  const restore = portal.fail('POST /api/v1/task/*', 503)
  const submit = page.getByRole('button', { name: 'Отправить' })
  await submit.click()
  await expect(page.getByText('Не удалось отправить')).toBeVisible()
  await expect(submit).toBeEnabled()
  restore()
  await submit.click()
  await page.getByRole('button', { name: 'Отлично' }).click()
  await expect(page.getByText('2 комментария')).toBeVisible()
  await expect(page.getByRole('article').first()).toContainText('полка с пледами')
  await expect(page.getByRole('article').first()).toContainText('plan.pdf')
  await expect(begin).toBeHidden()
})
