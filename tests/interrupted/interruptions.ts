import type { Page } from '@playwright/test'
import { expect, press } from '../journey'
import { isFieldSeen } from '../phone'
import type { Place } from './table'
import { words, type Writer } from './writer'

/**
 * The table's columns: interruptions of a form. Each ends with the form open, or with its text on the way to the
 * portal; 'over' ends the journey.
 */
const interruptions = {
  async 'the page is left'({ page, phone, place, comeBack }: Writer) {
    await phone.tapPush({ event: 'push/manual', data: '{}' })
    if (place.asks) return press(page, 'Отмена')
    await expect(page).toHaveURL('/')
    await comeBack()
  },
  'the app ends': ({ start }: Writer) => start(),
  async 'the app ends during the request'(writer: Writer) {
    const { page, portal, place, send, arrived, drafts, canSend, trySend } = writer
    const answer = portal.delay(place.call, 60_000)
    await send()
    await answer.received
    await page.goto('about:blank')
    answer()
    await page.goto(place.address)
    await expect.poll(arrived).toBe(1)
    // If the form has the text again, the user sends it again.
    const again = async () => {
      await place.open?.(page)
      const isGone = async () => !(await drafts()).includes(words)
      await expect.poll(async () => (await canSend()) || isGone()).toBe(true)
      await trySend()
    }
    await Promise.race([again().catch(() => {}), page.waitForTimeout(4000)])
  },
  async 'the network is lost'({ trySend, setOnline, expectSuccess }: Writer) {
    await setOnline(false)
    // The button is disabled where the text can't wait for the network.
    await trySend()
    await expectSuccess(false)
    await setOnline(true)
  },
  async 'the portal refuses the queued text'(writer: Writer) {
    const { page, portal, place, send, start, setOnline } = writer
    await setOnline(false)
    await send()
    const restore = portal.fail(place.call, 422, { message: 'Сегодня не принимаем' })
    await setOnline(true)
    await expect(page.getByText('Сегодня не принимаем').first()).toBeVisible()
    await press(page, 'Ok')
    restore()
    await start()
  },
  async 'the answer is lost'({ page, portal, place, send, expectSuccess }: Writer) {
    portal.loseAnswer(place.call, { times: 1 })
    const isLost = page.waitForEvent('requestfailed', (request) => request.method() !== 'GET')
    await send()
    await isLost
    // The app finds out that the portal has the text.
    if (!place.isUnconfirmed) await expectSuccess(true)
  },
  async 'the portal refuses'({ page, portal, place, send, expectSuccess }: Writer) {
    const restore = portal.fail(place.call, 422, { message: 'Сегодня не принимаем' })
    await send()
    await expect(page.getByText('Сегодня не принимаем').first()).toBeVisible()
    await expectSuccess(false)
    restore()
  },
  async 'the portal fails'({ page, portal, place, send, expectSuccess }: Writer) {
    const restore = portal.fail(place.call, 500)
    await send()
    const notice =
      /Не удалось|[Нн]е отправлено|Что-то пошло не так|Ошибка|отправится|ещё не сохранены/
    await expect(page.getByText(notice).first()).toBeVisible()
    await expectSuccess(false)
    restore()
  },
  async 'the session ends'(writer: Writer) {
    writer.portal.fail(writer.place.call, 401, {}, { times: 1 })
    // A chat saves its draft by the same call, which may end the session before the tap.
    await writer.send({ timeout: 5000 }).catch(() => {})
    await signInAgain(writer)
  },
  async 'the app ends offline, and the session expires'(writer: Writer) {
    const { page, portal, place, trySend, setOnline } = writer
    await setOnline(false)
    await trySend()
    await page.goto(place.address)
    portal.world.sessions.clear()
    await setOnline(true)
    await signInAgain(writer)
  },
  async 'the app is in the background for two hours'({ page, phone }: Writer) {
    await page.clock.install()
    await phone.foreground(false)
    await page.clock.fastForward('02:00:00')
    await phone.foreground(true)
  },
  async 'the language is changed'({ page, phone, place, setOnline, comeBack }: Writer) {
    const choose = async (now: string, next: string) => {
      await press(page, new RegExp(`^${now}:`))
      await press(page, next)
    }
    // Leaving this form would discard the text, so the app restarts instead.
    if (place.asks) await page.goto('/settings')
    else {
      await phone.openLink('com.quorvane.veltrano:///settings')
      await setOnline(false)
    }
    await choose('Язык', 'English')
    await choose('Language', 'Русский')
    await comeBack()
    // The portal's texts of the new language arrive while the form is open.
    if (!place.asks) await setOnline(true)
  },
  async 'an earlier text is still queued'({ page, place, setOnline, send, arrived }: Writer) {
    await setOnline(false)
    await send()
    const next = 'А это следом'
    await place.write?.(page, next)
    await send()
    await setOnline(true)
    await expect.poll(() => arrived(next)).toBe(1)
  },
  async 'the record is changed elsewhere'(writer: Writer) {
    const { page, portal, place, start, drafts, isWritten } = writer
    await expect.poll(drafts).toContain(words)
    place.concurrentEdit!.change(portal.world)
    await start()
    await press(page, 'Мои правки')
    // The question isn't asked again.
    await start()
    await expect.poll(isWritten).toBe(true)
    await expect(page.getByRole('alertdialog')).toHaveCount(0)
  },
  async 'the record is changed elsewhere while the form is open'({
    page,
    portal,
    place,
    send,
  }: Writer) {
    place.concurrentEdit!.change(portal.world)
    await send()
    await press(page, 'Мои правки')
  },
  async 'the record is changed elsewhere while the text is queued'(writer: Writer) {
    const { page, portal, place, send, setOnline } = writer
    await setOnline(false)
    await send()
    await expect(page.getByText('Данные отправятся позже').first()).toBeVisible()
    await page.goto(place.address)
    place.concurrentEdit!.change(portal.world)
    await setOnline(true)
    await press(page, 'Мои правки')
  },
  async 'the record is deleted elsewhere'(writer: Writer) {
    const { page, portal, place, send, arrived, isWritten, expectSuccess } = writer
    place.concurrentEdit!.remove(portal.world)
    await send()
    // The text is sent as a new record, or stays in the form, where it can be copied.
    const isTold = page.getByText(/Не найдено|больше нет/).first()
    const isStillThere = async () => (await isTold.isVisible()) && (await isWritten())
    await expect.poll(async () => arrived() === 1 || (await isStillThere())).toBe(true)
    if (arrived() === 0) await expectSuccess(false)
    return 'over'
  },
  async 'the phone is turned with the keyboard open'({ page, phone }: Writer) {
    await page.setViewportSize({ width: 844, height: 390 })
    await focusWritten(page)
    await phone.keyboard(210)
    await expect.poll(() => isFieldSeen(page)).toBe(true)
  },
  async 'a second tap'({ page, portal, place, arrived }: Writer) {
    portal.delay(place.call, 300)
    const buttons = [place.send].flat().map(String)
    if (buttons.length > 1) await press(page, buttons[0]!)
    await page
      .getByRole('button', { name: buttons.at(-1), exact: true })
      .last()
      .dblclick()
    await expect.poll(arrived).toBe(1)
  },
}

async function signInAgain(writer: Writer) {
  const { page, phone, place, signIn, arrived } = writer
  await press(page, 'Ok')
  await expect(page.getByText('Забыли пароль?')).toBeVisible()
  await signIn()
  await expect(page).toHaveURL('/')
  await phone.openLink(`com.quorvane.veltrano://${place.address}`)
  // There is no form if the text was sent by itself meanwhile.
  const hasArrived = expect.poll(arrived, { timeout: 60_000 }).toBe(1)
  await Promise.race([place.open?.(page), hasArrived])
  hasArrived.catch(() => {})
}

export type Interruption = keyof typeof interruptions

const hasForm = ({ write }: Place) => write
const isChange = ({ concurrentEdit }: Place) => concurrentEdit

/** Interruptions that only some forms can have. */
const conditions: Partial<Record<Interruption, (place: Place) => unknown>> = {
  'the page is left': hasForm,
  'the app ends': hasForm,
  'the portal refuses the queued text': ({ isQueued }) => isQueued,
  'the app is in the background for two hours': hasForm,
  'the language is changed': hasForm,
  'an earlier text is still queued': ({ waits }) => waits,
  'the record is changed elsewhere': isChange,
  'the record is changed elsewhere while the form is open': isChange,
  'the record is changed elsewhere while the text is queued': ({ concurrentEdit, isQueued }) =>
    concurrentEdit && isQueued,
  'the record is deleted elsewhere': isChange,
  'the phone is turned with the keyboard open': ({ write, choice, shown }) =>
    write && !choice && !shown,
  'a second tap': ({ send }) => typeof send !== 'function',
}

interface Attaching extends Writer {
  /** The call that takes the file. */
  upload: string
  attach: () => Promise<unknown>
}

/** Interruptions of a file's upload. The file must arrive together with the text. */
const interruptedFiles = {
  async 'is still uploading'({ portal, upload, attach, trySend, arrived }: Attaching) {
    const answer = portal.delay(upload, 60_000)
    await attach()
    // The button is disabled or waits for the file.
    await trySend()
    expect(arrived()).toBe(0)
    answer()
  },
  async 'is uploading when the app ends'({ page, portal, place, upload, attach }: Attaching) {
    const answer = portal.delay(upload, 60_000)
    await attach()
    await answer.received
    await page.goto(place.address)
    answer()
    await place.open?.(page)
  },
  async 'was just uploaded when the app ends'({ page, start, attach, drafts }: Attaching) {
    // The app ends before the phone's database has deleted the file.
    await page.evaluate(() => {
      IDBObjectStore.prototype.delete = () => {
        throw new Error('The app has ended')
      }
    })
    await attach()
    await expect.poll(drafts).toContain('7000001')
    await start()
  },
  async 'fails to upload'({ page, portal, upload, attach, send, arrived }: Attaching) {
    const restore = portal.fail(upload, 504)
    await attach()
    await expect(page.getByText('Не удалось загрузить файл').first()).toBeVisible()
    await send()
    await expect(page.getByText('Не все файлы загрузились').first()).toBeVisible()
    expect(arrived()).toBe(0)
    restore()
    const again = page.getByRole('button', { name: /ещё раз/ })
    if (await again.isVisible()) await again.click()
  },
}

/** A form's interruptions, by name. */
export function interruptionsOf(place: Place) {
  const found = new Map<string, (writer: Writer) => Promise<unknown>>()
  for (const [name, interrupt] of Object.entries(interruptions)) {
    const applies = conditions[name as Interruption] ?? (() => true)
    if (applies(place) && !place.except?.[name as Interruption]) found.set(name, interrupt)
  }
  for (const [upload, attach] of Object.entries(place.attachments ?? {})) {
    const what = upload.includes('tinymce') ? 'a pasted picture' : 'a file'
    for (const [end, interrupt] of Object.entries(interruptedFiles)) {
      found.set(`${what} ${end}`, (writer) =>
        interrupt({ ...writer, upload, attach: () => attach(writer.page) }),
      )
    }
  }
  return found
}

/** Focuses the field with the text. */
const focusWritten = (page: Page) =>
  page.evaluate((words) => {
    const fields = document.querySelectorAll<HTMLElement>('textarea, input, [contenteditable=true]')
    const textOf = (field: Element) => ('value' in field ? String(field.value) : field.textContent)
    const written = [...fields].filter((field) => textOf(field)?.includes(words))
    written.at(-1)!.focus()
  }, words)
