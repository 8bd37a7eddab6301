import type { Locator, Page } from '@playwright/test'
import { chooseFiles, expect, file, pastePicture, type } from './journey'
import { test } from './kit'

/** Pastes HTML as a word processor copies it. */
async function paste(field: Locator, html: string, text = '') {
  await field.evaluate(
    (field, [html, text]) => {
      const clipboardData = new DataTransfer()
      if (html) clipboardData.setData('text/html', html!)
      clipboardData.setData('text/plain', text!)
      const options = { clipboardData, bubbles: true, cancelable: true }
      field.dispatchEvent(new ClipboardEvent('paste', options))
    },
    [html, text],
  )
}

/** An editor of the demo by its name, and the content that the page gets from it. */
function editor(page: Page, name: string) {
  const names = ['article', 'post', 'comment', 'message', 'greeting']
  const field = page.locator('.qv-text-editor .area').nth(names.indexOf(name))
  return { field, known: page.locator(`pre[data-of=${name}]`) }
}

async function empty(page: Page, field: Locator) {
  await field.click()
  await page.keyboard.press('Control+A')
  await page.keyboard.press('Delete')
}

/** Undo has another key on Apple devices, which the editor tells by the browser's name. */
async function undo(page: Page) {
  const isApple = await page.evaluate(() => /iPhone|Mac/.test(navigator.userAgent))
  await page.keyboard.press(isApple ? 'Meta+Z' : 'Control+Z')
}

const fromWordProcessor = `<h1 class="MsoTitle" style="color:#2f5496">План</h1>
<p class="MsoNormal" style="margin:0;text-align:center"><b>Срочно</b>
<span style="font-weight:bold;color:red">сегодня</span></p>
<p class="MsoListParagraph"><span style="mso-list:Ignore">·&nbsp;&nbsp;</span>свет</p>
<p class="MsoListParagraph"><span style="mso-list:Ignore">·&nbsp;&nbsp;</span><a href="https://a.ru/2">мебель</a></p>
<div><img src="https://a.ru/1.png" data-lost="" onerror="alert(1)"></div>`

test('pasted text keeps the elements that the editor allows', async ({ page, openKit }) => {
  await openKit('texteditor')
  const pasted = async (name: string) => {
    const { field, known } = editor(page, name)
    await empty(page, field)
    await paste(field, fromWordProcessor)
    return expect.poll(async () => (await known.textContent())?.replaceAll('\n', ''))
  }
  await (
    await pasted('article')
  ).toBe(
    '<h1>План</h1><p style="text-align: center;"><strong>Срочно</strong> <strong>сегодня</strong></p>' +
      '<ul><li>свет</li><li><a href="https://a.ru/2">мебель</a></li></ul><div><img src="https://a.ru/1.png"></div>',
  )
  await (
    await pasted('comment')
  ).toMatch(
    /^<p>План<\/p><p>Срочно сегодня<\/p><p>свет<\/p><p><a href="https:\/\/a\.ru\/2">мебель<\/a><\/p>(?!.*img)/,
  )
})

test('a comment keeps its lines as they are typed or pasted, but no blank ones at its end', async ({
  page,
  openKit,
}) => {
  await openKit('texteditor')
  const { field, known } = editor(page, 'comment')
  const lines = '1. Раз\n\n- Два\n# 5*6*7 '
  await empty(page, field)
  await type(field, `${lines}\n\n`)
  await expect(known).toContainText(
    /^<p>1\. Раз<\/p>\s*<p>&nbsp;<\/p>\s*<p>- Два<\/p>\s*<p># 5\*6\*7&nbsp;<\/p>(?!\s*<p>)/,
  )
  await empty(page, field)
  await paste(field, '', lines)
  await expect(known).toContainText(/^<p>1\. Раз<\/p>\s*<p>&nbsp;<\/p>\s*<p>- Два<br># 5\*6\*7/)
})

test('typing replaces a text selected as a whole, also with a spoiler at its end', async ({
  page,
  openKit,
}) => {
  await openKit('texteditor')
  const { field, known } = editor(page, 'article')
  await expect(known).toContainText('Вывеску')
  await field.getByText('стены и свет').click()
  await field.evaluate(() => document.execCommand('selectAll'))
  await type(field, 'Заново')
  await expect(known).toHaveText('<h2>Заново</h2>')
})

test('a pasted picture is uploaded and can be undone', async ({ page, openKit }) => {
  await openKit('texteditor')
  const { field, known } = editor(page, 'article')
  await pastePicture(field)
  await expect(known).toContainText(/<img src="http[^"]+\/api\/v1\/image\//)
  await undo(page)
  await expect(known).not.toContainText('<img')
  await expect(known).toContainText('двадцать дней')
})

/** Imitates Safari: text under a window isn't editable, and the returned focus moves the caret to the start. */
function actAsSafari() {
  const { prototype } = HTMLElement
  const { get } = Object.getOwnPropertyDescriptor(prototype, 'isContentEditable')!
  Object.defineProperty(prototype, 'isContentEditable', {
    get(this: HTMLElement) {
      return get!.call(this) && !this.closest('[inert]')
    },
  })
  const { focus } = prototype
  prototype.focus = function (options) {
    const isNew = document.activeElement !== this
    focus.call(this, options)
    if (isNew && document.activeElement === this && this.isContentEditable) {
      getSelection()?.collapse(this, 0)
    }
  }
}

test('elements chosen in a window are inserted at the caret, also on iPhones', async ({
  page,
  openKit,
}) => {
  await page.addInitScript(actAsSafari)
  await openKit('texteditor')
  const { field, known } = editor(page, 'article')
  await empty(page, field)
  await type(field, 'План ')
  await page.getByRole('button', { name: 'Ссылка' }).first().click()
  await page.getByLabel('Адрес').fill('https://a.ru/2')
  // While the user writes, a tap beside the window doesn't close it.
  await page.mouse.click(195, 20)
  await page.getByLabel('Текст ссылки').fill('склада')
  await page.getByRole('button', { name: 'Вставить' }).click()
  await type(field, ' на март')
  await page.getByRole('button', { name: 'Абзацы' }).first().click()
  await page.getByText('Заголовок 2').last().click()
  await expect(known).toContainText(
    /^<h2>План <a href="https:\/\/a\.ru\/2"[^>]*>склада<\/a> на март/,
  )
})

test('a full text refuses typing but not shortcuts; pasted text over the limit stays with a message', async ({
  page,
  openKit,
}) => {
  await openKit('texteditor')
  const { field, known } = editor(page, 'comment')
  await empty(page, field)
  await expect(known).toContainText('"count": 0')
  await page.keyboard.press('Enter')
  await type(field, 'о'.repeat(70))
  await expect(known).toContainText(`<p>${'о'.repeat(60)}</p>`)
  await page.keyboard.press('Backspace')
  await expect(known).toContainText('"count": 59')
  await undo(page)
  await expect(known).toContainText('"count": 60')

  await paste(field, '', 'лишнее')
  await expect(known).toContainText('"limit": true')
  await expect(known).toContainText('лишнее')
  await expect(page.getByText('Не более 60 символов')).toHaveCount(1)
})

test('the field is empty after Enter has sent the message', async ({ page, openKit }) => {
  await openKit('texteditor')
  const { field, known } = editor(page, 'message')
  await empty(page, field)
  await type(field, 'Первая')
  await page.keyboard.press('Shift+Enter')
  await type(field, 'вторая')
  await page.keyboard.press('Enter')
  await expect(known).toHaveText('<p>Первая<br>вторая</p>')
  await expect(field).toHaveText('')
  await type(field, 'Ещё')
  await expect(field).toHaveText('Ещё')
})

test('a page scrolls from its editor, and a long text to its new line', async ({
  page,
  openKit,
}) => {
  await openKit('texteditor')
  const article = editor(page, 'article').field
  await article.hover()
  await page.mouse.wheel(0, 1000)
  await expect(article).not.toBeInViewport()

  const { field } = editor(page, 'greeting')
  await field.click()
  await type(field, 'Ура\n'.repeat(12))
  await expect(field.locator('p')).toHaveCount(13)
  await expect(field.locator('p').last()).toBeInViewport()
})

test('the line with the caret stays clear of the toolbar', async ({ page, openKit }) => {
  await openKit('texteditor')
  const { field } = editor(page, 'article')
  await empty(page, field)
  await type(field, 'Ура\n'.repeat(50))
  for (let line = 0; line < 40; line++) await page.keyboard.press('ArrowUp')
  const top = async (place: Locator) => (await place.boundingBox())!.y
  const tools = page.getByRole('toolbar').first()
  const line = field.locator('p').nth(10)
  await expect.poll(async () => (await top(line)) - (await top(tools))).toBeGreaterThan(40)
})

test('a colleague can be mentioned on any line, also with special characters in the name', async ({
  page,
  openKit,
  portal,
}) => {
  const person = portal.world.people.find(({ lastName }) => lastName === 'Ветров')!
  person.lastName = 'Ветров <b>'
  await openKit('modalmessage')
  await page.getByRole('button', { name: 'Новая запись' }).click()
  const field = page.getByRole('textbox')
  await type(field, 'Привет')
  await page.keyboard.press('Enter')
  await type(field, '@ветр')
  await page.getByRole('option', { name: 'Ветров' }).click()
  await type(field, 'смотри')
  await expect(field).toHaveText(`Привет@id${person.id} (Роман Ветров <b>) смотри`)
})

test('a message waits for its files, and stays after an error', async ({
  page,
  openKit,
  portal,
}) => {
  await openKit('modalmessage')
  await page.getByRole('button', { name: 'Новая запись' }).click()
  const send = page.getByRole('button', { name: 'Отправить' })
  await page.getByRole('textbox').fill('Смета')
  await expect(send).toBeEnabled()

  const attach = (name: string) =>
    chooseFiles(page.getByRole('button', { name: /^Файл/ }), file(name))
  const answer = portal.delay('POST /api/v1/pulse/uploadFile', 20_000)
  await attach('Черновик.pdf')
  await page.getByRole('button', { name: 'Отменить загрузку' }).click()
  await expect(send).toBeEnabled()
  answer()
  await expect.poll(() => portal.world.files.length, 'the portal had it all').toBe(1)

  const restore = portal.disconnect('POST /api/v1/pulse/uploadFile')
  await attach('Смета.pdf')
  await expect(page.getByText('Не удалось загрузить файл')).toBeVisible()
  await expect(send).toBeEnabled()
  restore()
  await page.getByRole('button', { name: /Смета.pdf.+ещё раз/ }).click()
  await expect(page.getByRole('button', { name: 'Удалить Смета.pdf' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Удалить Черновик.pdf' })).toBeHidden()

  await page.getByRole('button', { name: 'Фото' }).click()
  const camera = page.getByRole('button', { name: 'Сделать фото' })
  await chooseFiles(camera, file('IMG_1.JPG', 'image/jpeg'))
  await expect(page.getByRole('button', { name: 'Удалить Изображение' })).toBeVisible()
  await send.click()
  await expect(page.getByText('1, 1, 0')).toBeVisible()

  await page.getByRole('button', { name: /со второго раза/ }).click()
  await type(page.getByRole('textbox'), 'Да!')
  await send.click()
  await expect(page.getByText(/Не удалось отправить/)).toBeVisible()
  await expect(page.getByRole('textbox')).toContainText('Да!')
  await send.click()
  await expect(page.getByText('0, 1, 0')).toBeVisible()
})
