import type { Page } from '@playwright/test'
import type { World } from '../../portal/world'
import { expect, press, writeIn } from '../journey'
import { attach, choosePhoto, interrupted } from './table'

/** A half-filled checklist. */
const checklist = {
  open: (page: Page) => expect(page.getByPlaceholder('Добавьте комментарий')).toBeVisible(),
  address: '/checklists/detail/103/user/3',
  prepare({ checklists }: World) {
    checklists.exams.find(({ id }) => id === 103)!.checklistId = 1
  },
}
const checklistAnswers = ({ checklists }: World) => [
  ...checklists.exams.find(({ id }) => id === 103)!.answers.values(),
]
const photosOf = ({ photoReports }: World) =>
  photoReports.reports.flatMap(({ zones }) =>
    zones.flatMap((zone) => [zone, ...zone.subZones].flatMap(({ photos }) => photos)),
  )
/** Comments of rejected photos, whose order may vary. */
const photoComments = (world: World) =>
  photosOf(world).flatMap(({ history }) => history.filter(({ type }) => type === 'comment'))
async function openPhotoComments(page: Page) {
  await page
    .getByRole('button', { name: /^На доработке/ })
    .first()
    .click()
  await page
    .getByRole('dialog', { name: 'Фото' })
    .getByRole('tab', { name: /Комментарии/ })
    .click()
}

const openNewPhoto = async (page: Page) => {
  await page.getByRole('link', { name: /^Зимняя/ }).click()
  await page
    .getByRole('button', { name: /^Новое/ })
    .first()
    .click()
}

interrupted({
  'a document request': {
    address: '/document/27',
    write: (page, words) => page.getByLabel('Комментарий').fill(words),
    attachments: { 'POST /api/v1/documents/uploadFile': attach(/^Прикрепить/) },
    send: 'Отправить заявку',
    call: 'POST /api/v1/documents/27/send',
    savedData: ({ documents }) => documents,
    successText: 'Заявка отправлена',
    except: {
      'the answer is lost':
        'the portal tells nobody what it has: the app says so, its writer decides',
    },
  },
  'the marks of a photo': {
    address: '/photoreports/inspect/department/2',
    open: openNewPhoto,
    write: (page) => page.getByRole('dialog').getByText('Ценники на месте').click(),
    send: 'На доработку',
    call: 'POST /api/v1/photo-report/photo/*',
    savedData: (world) => photosOf(world).map(({ marks }) => marks),
    choice: '[2]',
    successText: 'Отправлено на доработку',
  },
  'a comment on a photo': {
    address: '/photoreports/inspect/department/2',
    async open(page) {
      await openNewPhoto(page)
      await page.getByRole('dialog').getByRole('tab', { name: 'Комментарии' }).click()
    },
    write: (page, words) =>
      writeIn(page.getByRole('dialog').locator('[contenteditable=true]'), words),
    attachments: { 'POST /api/v1/photo-report/photo/*/comments/upload': attach('Прикрепить файл') },
    send: 'Отправить',
    call: 'POST /api/v1/photo-report/photo/*/comments',
    savedData: ({ photoReports }) => photoReports,
  },
  'a change of a comment on a photo': {
    address: '/photoreports/my/department/1/report/130',
    prepare: (world) => photoComments(world).forEach((comment) => (comment.authorId = 1)),
    async open(page) {
      await openPhotoComments(page)
      await press(page, 'Изменить')
    },
    write: (page, words) =>
      writeIn(page.getByRole('dialog').locator('[contenteditable=true]'), words),
    send: 'Сохранить',
    call: 'PATCH /api/v1/photo-report/comment/*',
    savedData: photoComments,
    concurrentEdit: {
      change: (world) => photoComments(world).forEach((one) => (one.text = '<p>Новее</p>')),
      remove: (world) => photoComments(world).forEach((one) => (one.id = 0)),
    },
  },
  'a change of a photo report’s name': {
    address: '/photoreports/my/department/1/report/101',
    async open(page) {
      const edit = page.getByRole('button', { name: 'Изменить название' })
      // A form with a draft is open already.
      await expect(edit.or(page.locator('textarea'))).toBeVisible()
      if (await edit.isVisible()) await edit.click()
    },
    write: (page, words) => page.locator('textarea').fill(words),
    send: 'Сохранить название',
    call: 'PATCH /api/v1/photo-report/reports/*',
    savedData: ({ photoReports }) => photoReports.reports[0]!.title,
    concurrentEdit: {
      change: ({ photoReports }) => (photoReports.reports[0]!.title = 'Новее'),
      remove: ({ photoReports }) => photoReports.reports.shift(),
    },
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
    savedData: ({ photoReports }) => photoReports,
  },
  'an order of prizes': {
    address: '/catalog/cart',
    send: 'Оформить заказ',
    call: 'POST /api/v1/catalog/cart',
    savedData: ({ catalog }) => catalog.orders,
    choice: '"status":"new"',
    successText: 'Заказ оформлен',
  },
  'a text in a checklist': {
    ...checklist,
    send: (page, words) => page.getByPlaceholder('Добавьте комментарий').fill(words),
    call: 'POST /api/v1/checklist/*',
    savedData: checklistAnswers,
  },
  'a choice in a checklist': {
    ...checklist,
    send: (page) => page.getByRole('radio', { name: 'Частично' }).first().check(),
    shown: (page) => page.getByRole('radio', { name: 'Частично' }).first(),
    again: (page) => press(page, 'Повторить'),
    call: 'POST /api/v1/checklist/*',
    savedData: (world, words) => checklistAnswers(world).map(({ value }) => value && words),
  },
  'a photo in a checklist': {
    ...checklist,
    open: (page) => press(page, 'Раздел 2'),
    send: (page, words) => choosePhoto(page, words, 'Загрузите файл'),
    call: 'POST /api/v1/checklist/file/upload',
    savedData: (world) =>
      checklistAnswers(world).map(
        ({ value }) => world.files.find(({ id }) => String(id) === String(value))?.name,
      ),
  },
  'a new version of a photo': {
    address: '/photoreports/my/department/1/report/130',
    open: openPhotoComments,
    async write(page, words) {
      await press(page, /^Нажмите/)
      await choosePhoto(page, words)
      await expect(page.locator('.fix-block img')).toBeVisible()
    },
    shown: (page) => page.locator('.fix-block img'),
    async send(page) {
      await press(page, 'Подтвердить исправление')
      await press(page, 'Отправить')
    },
    call: 'PATCH /api/v1/photo-report/photo/*',
    savedData: (world) => photosOf(world).map(({ image }) => image.name),
  },
})
