import { truncate, writeFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { chooseFiles, expect, open, test } from './journey'

async function attach(page: Page, name: string, size = 20) {
  // As a file on the disk, as passing a large buffer is slow.
  const file = test.info().outputPath(name)
  await writeFile(file, '')
  await truncate(file, size)
  await chooseFiles(page.getByRole('button', { name: 'Загрузить файл' }), file)
}

test('a request needs its template, stays after a refusal, and leads back to the list', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/documents')
  const link = page.getByRole('link', { name: /^Заявление на отпуск/ })
  await link.click()
  const send = page.getByRole('button', { name: 'Отправить заявку' })
  await expect(send).toBeDisabled()
  await page.getByRole('button', { name: 'Инструкция' }).click()
  // A double tap opens the folded text; it doesn't close it again.
  await page.getByText('Кто согласует даты').dblclick()
  await expect(page.getByText('Управляющий магазином')).toBeVisible()

  await attach(page, 'Скан.doc', 20 * 1024 * 1024 + 1)
  await expect(page.getByText('Файл больше 20 МБ')).toBeVisible()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click()
  await expect(send).toBeDisabled()

  const restore = portal.disconnect('POST /api/v1/documents/uploadFile')
  await attach(page, 'Отпуск.doc')
  const failed = page.getByRole('button', { name: /^Отпуск\.doc/ })
  await expect(failed).toBeVisible()
  await expect(send).toBeDisabled()
  restore()
  await failed.click()
  await expect(send).toBeEnabled()

  await page.getByLabel('Комментарий').fill('С 12 января')
  // A look at the list and a restart keep the request.
  await page.goBack()
  await link.click()
  await expect(page.getByLabel('Комментарий')).toHaveValue('С 12 января')
  await page.reload()
  await expect(page.getByText('Отпуск.doc')).toBeVisible()
  await expect(page.getByLabel('Комментарий')).toHaveValue('С 12 января')
  const allow = portal.fail('POST /api/v1/documents/*/send', 403, { message: 'Даты заняты' })
  await send.click()
  await expect(page.getByText('Даты заняты')).toBeVisible()
  await expect(page.getByLabel('Комментарий')).toHaveValue('С 12 января')
  allow()
  const confirm = portal.fail('POST /api/v1/documents/*/send', 200)
  await send.click()
  await expect(page.getByText('Портал не подтвердил заявку')).toBeVisible()
  confirm()
  await send.click()
  await page.getByRole('button', { name: 'К документам' }).click()
  await expect(page).toHaveURL('/documents')

  const { requests } = portal.world.documents
  expect(requests).toHaveLength(1)
  expect(requests[0]).toMatchObject({ documentId: 22, comment: 'С 12 января' })
  expect(requests[0]!.files).toHaveLength(1)
})

test('a document without template, instruction and responsible person can be requested at once', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  portal.world.documents.kinds[6]!.instruction = ''
  await open(page, signIn, '/document/27')
  const send = page.getByRole('button', { name: 'Отправить заявку' })
  await expect(send).toBeEnabled()
  await expect(page.locator('.qv-skeleton')).toHaveCount(0)
  await expect(page.getByText('Инструкция')).toBeHidden()
  await send.click()
  await expect(page.getByText('Заявка отправлена')).toBeVisible()
  expect(portal.world.documents.requests).toMatchObject([{ files: [], comment: '' }])
  await phone.openLink('com.quorvane.veltrano:///news/41')
  await expect(page).toHaveURL('/news/41')
})

test('a sent request can’t be sent again while the list still loads', async ({ page, signIn }) => {
  await page.route('**/assets/DocumentsPage-*.js', () => {})
  await open(page, signIn, '/document/21')
  const send = page.getByRole('button', { name: 'Отправить заявку' })
  await send.click()
  await page.getByRole('button', { name: 'К документам' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(send).toBeVisible()
  await expect(send).toBeDisabled()
})
