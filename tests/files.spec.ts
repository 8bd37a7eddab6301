import { chooseFiles, expect, file, open, test } from './journey'

test('pictures and documents of a lesson open', async ({
  page,
  signIn,
  phone,
  portal,
  setOnline,
}) => {
  await open(page, signIn, `/lesson/${portal.world.lessons[0]!.id}`)
  const viewer = page.getByRole('dialog')

  // A picture that was lost with the network.
  const first = page.getByRole('button', { name: 'Изображение 1 из 4' })
  await expect(first).toBeVisible()
  await setOnline(false)
  await first.click()
  await expect(viewer.getByText('Не удалось загрузить изображение').first()).toBeAttached()
  await setOnline(true)
  await expect(viewer.getByRole('img', { name: 'Изображение 1 из 4' })).toBeInViewport()
  await phone.pressBack()
  await expect(viewer).toBeHidden()

  await page.getByRole('button', { name: 'Изображение 2 из 4' }).click()
  await expect(viewer.getByText(/^2 \S+ 4$/)).toBeVisible()
  await expect(viewer.getByRole('img', { name: 'Изображение 2 из 4' })).toBeInViewport()
  await phone.pressBack()
  await expect(viewer).toBeHidden()

  // "Back" during the opening transition.
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await page.getByRole('button', { name: 'Изображение 3 из 4' }).click()
  await expect(viewer).toBeAttached()
  await phone.pressBack()
  await expect(viewer).toBeHidden()
  await page.emulateMedia({ reducedMotion: 'reduce' })

  await page.getByRole('button', { name: /Памятка продавца/ }).click()
  await expect(page.getByRole('heading', { name: 'Памятка продавца' })).toBeVisible()
  await expect(
    page.getByRole('region', { name: 'Страница 2' }).getByText('Первый день'),
  ).toBeVisible()
  await page.getByRole('region', { name: 'Страница 4' }).scrollIntoViewIfNeeded()
  await expect(page.getByText('4 из 4')).toBeVisible()

  await page.getByRole('button', { name: 'Скачать или распечатать' }).click()
  await expect
    .poll(() => phone.calls('Browser.open'))
    .toEqual([{ url: expect.stringMatching(/\/enter\?.+&returnUrl=.+\.pdf$/) }])

  portal.world.settings.pdfDownload = false
  await page.reload()
  await expect(page.getByText('1 из 4')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Скачать или распечатать' })).toBeHidden()
  await phone.pressBack()
  await expect(page.getByRole('button', { name: /Памятка продавца/ })).toBeVisible()
})

test('a chosen file is uploaded after a reload, also where the database can’t store files', async ({
  page,
  signIn,
  portal,
}) => {
  // As in Safari's private windows.
  await page.addInitScript(() => {
    const { add } = IDBObjectStore.prototype
    IDBObjectStore.prototype.add = function (record: object, key) {
      if (Object.values(record).some((part) => part instanceof Blob))
        throw new DOMException('No files here', 'DataCloneError')
      return add.call(this, record, key)
    }
  })
  await open(page, signIn, '/document/27')
  const words = page.getByLabel('Комментарий')
  await words.fill('Для склада')
  const answer = portal.delay('POST /api/v1/documents/uploadFile', 60_000)
  await chooseFiles(page.getByRole('button', { name: /^Прикрепить/ }))
  await answer.received
  await page.reload()
  answer()
  await expect(words).toHaveValue('Для склада')
  await expect(page.getByText('Смета.pdf')).toBeVisible()
  await expect.poll(() => portal.world.files.length).toBe(2)
  const { name, mimeType: type, buffer } = file('Смета.pdf')
  expect(portal.world.files.at(-1)).toMatchObject({ name, type })
  expect(Buffer.from(portal.world.files.at(-1)!.bytes)).toEqual(buffer)
})
