import { attach, attachToBar, interrupted, press, writeIn } from './table'

interrupted({
  'a document request': {
    address: '/document/27',
    write: (page, words) => page.getByLabel('Комментарий').fill(words),
    along: {
      'POST /api/v1/documents/uploadFile': attach((page) =>
        page.getByRole('button', { name: /^Прикрепить/ }),
      ),
    },
    send: 'Отправить заявку',
    call: 'POST /api/v1/documents/27/send',
    kept: ({ documents }) => documents,
    thanks: 'Заявка отправлена',
    except: {
      'the answer is lost':
        'the portal tells nobody what it has: the app says so, its writer decides',
    },
  },
  'a comment on a photo': {
    address: '/photoreports/inspect/department/2',
    async open(page) {
      await page.getByRole('link', { name: /^Зимняя/ }).click()
      await page
        .getByRole('button', { name: /^Новое/ })
        .first()
        .click()
      await page.getByRole('dialog').getByRole('tab', { name: 'Комментарии' }).click()
    },
    write: (page, words) =>
      writeIn(page.getByRole('dialog').locator('[contenteditable=true]'), words),
    along: { 'POST /api/v1/photo-report/photo/*/comments/upload': attachToBar },
    send: 'Отправить',
    call: 'POST /api/v1/photo-report/photo/*/comments',
    kept: ({ photoReports }) => photoReports,
  },
  'a photo report’s name': {
    address: '/photoreports/my/department/1',
    open: (page) => press(page, 'Создать фотоотчёт'),
    async write(page, words) {
      await page.getByRole('dialog').getByRole('combobox').click()
      await page.getByRole('option', { name: 'Выкладка торгового зала' }).click()
      await page.getByLabel('Название фотоотчёта').fill(words)
    },
    send: 'Создать',
    call: 'POST /api/v1/photo-report/departments/*',
    kept: ({ photoReports }) => photoReports,
  },
  'an order of prizes': {
    address: '/catalog/cart',
    send: 'Оформить заказ',
    call: 'POST /api/v1/catalog/cart',
    kept: ({ catalog }) => catalog.orders,
    choice: '"status":"new"',
    thanks: 'Заказ оформлен',
  },
})
