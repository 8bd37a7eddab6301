import { existsSync, writeFileSync } from 'node:fs'
import type { Locator, Page } from '@playwright/test'
import type { Portal } from '../../portal'
import type { World } from '../../portal/world'
import { expect, test, type } from '../journey'
import { isFieldSeen, type Phone } from '../phone'

/**
 * Wherever people write, whatever interrupts them: their words are there again or have arrived, once. A
 * new form gets a row here, and all interruptions with it.
 */
const words = 'Дописать, что бы ни случилось'

export interface Place {
  address: string
  /** What has to be otherwise on the portal. */
  prepare?: (world: World) => unknown
  /** Leads from there to the form, when the page itself isn't one. */
  open?: (page: Page) => Promise<unknown>
  /** Missing where a tap is all: before it there is nothing to lose. */
  write?: (page: Page, words: string) => Promise<unknown>
  /** What shows that it is there again where it isn't seen as words. */
  shown?: (page: Page) => Locator
  /** What is sent without a network waits beside the form, which is free for the next words. */
  waits?: boolean
  /** What is sent without a network goes out by itself later, though it changes a record. */
  isQueued?: boolean
  /** Leaving the page gives up what was written, and is asked about. */
  asks?: boolean
  /** The button that sends; where a question comes first, also the one that answers it; or all that it takes. */
  send: string | [asks: string, answers: string] | ((page: Page, words: string) => Promise<unknown>)
  /** Sends what stands there as "not sent", where the form is free for the next words. */
  again?: (page: Page, words: string) => Promise<unknown>
  /** The call that brings the words to the portal, and what of its world then holds them. */
  call: string
  kept: (world: World, words: string) => unknown
  /** Where people choose instead of writing: the choice as the portal keeps it. */
  choice?: string
  /** What the app says only once the portal has them. */
  thanks?: string
  /** The portal tells nobody whether it has them: without an answer the app can't say it either. */
  isUntold?: boolean
  /** What can go along with the words, by the call that takes it: `attach`, `pastePicture`. */
  along?: Record<string, (page: Page) => Promise<unknown>>
  /** For a form that changes a record: what is done to the same words on the portal's website meanwhile. */
  elsewhere?: { change: (world: World) => unknown; remove: (world: World) => unknown }
  /** What is meant to be otherwise here, and why. */
  except?: Partial<Record<Interruption, string>>
}

export const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click()
/** An editor takes letters once it has the focus. */
export async function writeIn(editor: Locator, words: string) {
  await editor.click()
  await type(editor, words)
}
export const inWindow = (page: Page, words: string) =>
  writeIn(page.getByRole('dialog').getByRole('textbox').last(), words)

/** Chooses a file on the phone, by the button for it. */
export const attach = (button: (page: Page) => Locator) => async (page: Page) => {
  const chooser = page.waitForEvent('filechooser')
  await button(page).click()
  const file = { name: 'Смета.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') }
  await (await chooser).setFiles(file)
}
/** The same for a photo, which has the words as its name. */
export async function choosePhoto(page: Page, button: Locator, words: string) {
  // Where only pictures fit, a sheet offers the camera first.
  const gallery = page.getByRole('button', { name: 'Выбрать из галереи' })
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    button
      .last()
      .click()
      .then(() => gallery.click({ timeout: 1000 }).catch(() => {})),
  ])
  // Chosen once more it is the same one, by its time, too.
  const photo = test.info().outputPath(`${words}.png`)
  const bytes = 'R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'
  if (!existsSync(photo)) writeFileSync(photo, bytes, 'base64')
  await chooser.setFiles(photo)
}
export const attachToBar = attach((page) =>
  page.getByRole('button', { name: 'Прикрепить файл' }).last(),
)
export const attachToMessage = attach((page) => page.getByRole('button', { name: /^Файл/ }).last())
export const attachToPost = attach((page) =>
  page.getByRole('region', { name: 'Файлы' }).getByRole('button').last(),
)
/** As Ctrl+V does with a picture that was copied as such. */
export async function pastePicture(page: Page) {
  const editor = page.locator('[contenteditable=true]').last()
  await editor.click()
  await expect(editor).toBeFocused()
  await editor.evaluate(async (field) => {
    const canvas = document.createElement('canvas')
    const picture = await new Promise<Blob>((resolve) => canvas.toBlob((blob) => resolve(blob!)))
    const clipboardData = new DataTransfer()
    clipboardData.items.add(new File([picture], 'image.png', { type: 'image/png' }))
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }))
  })
}

interface Writer {
  page: Page
  portal: Portal
  phone: Phone
  setOnline: (isOnline: boolean) => Promise<void>
  signIn: () => Promise<void>
  place: Place
  send: (options?: { timeout: number }) => Promise<void>
  /** How many times the portal has the words. */
  arrived: (text?: string) => number
}

/** Each ends where the writer can go on: before their form, or with the words on their way; or tells that it's over. */
const interruptions = {
  async 'the page is left'({ page, phone, place }: Writer) {
    await phone.tapPush({ event: 'push/manual', data: '{}' })
    if (place.asks) return press(page, 'Отмена')
    await expect(page).toHaveURL('/')
    await phone.openLink(`com.quorvane.veltrano://${place.address}`)
    await place.open?.(page)
  },
  async 'the app ends'({ page, place }: Writer) {
    await page.goto(place.address)
    await place.open?.(page)
  },
  async 'the app ends while they are on their way'({ page, portal, place, send, arrived }: Writer) {
    const answer = portal.slow(place.call, 60_000)
    const [method, path = ''] = place.call.split(' ')
    const pattern = new RegExp(path.replaceAll('*', '.+'))
    const isAsked = page.waitForRequest(
      (request) => request.method() === method && pattern.test(request.url()),
    )
    await send()
    await isAsked
    await page.goto('about:blank')
    answer()
    await page.goto(place.address)
    await expect.poll(arrived).toBe(1)
    // Whoever finds their words once more sends them once more.
    const again = async () => {
      await place.open?.(page)
      await send()
    }
    await Promise.race([again().catch(() => {}), page.waitForTimeout(4000)])
  },
  async 'the network goes'({ page, place, send, setOnline }: Writer) {
    await setOnline(false)
    // Where nothing can wait, the button is off.
    await send({ timeout: 1500 }).catch(() => {})
    await isThanked(page, place, false)
    await setOnline(true)
  },
  async 'the answer is lost'({ page, portal, place, send }: Writer) {
    // Mended at once it meets one call.
    portal.lose(place.call)()
    const isLost = page.waitForEvent('requestfailed', (request) => request.method() !== 'GET')
    await send()
    await isLost
    // It has arrived all the same.
    if (!place.isUntold) await isThanked(page, place, true)
  },
  async 'the portal refuses'({ page, portal, place, send }: Writer) {
    const mend = portal.refuse(place.call, 422, { message: 'Сегодня не принимаем' })
    await send()
    await expect(page.getByText('Сегодня не принимаем').first()).toBeVisible()
    await isThanked(page, place, false)
    mend()
  },
  async 'the portal fails'({ page, portal, place, send }: Writer) {
    const mend = portal.refuse(place.call, 500)
    await send()
    await expect(
      page
        .getByText(
          /Не удалось|[Нн]е отправлено|Что-то пошло не так|Ошибка|отправится|ещё не сохранены/,
        )
        .first(),
    ).toBeVisible()
    await isThanked(page, place, false)
    mend()
  },
  async 'the session ends'({ page, portal, phone, place, send, signIn, arrived }: Writer) {
    const mend = portal.refuse(place.call, 401)
    await send()
    await press(page, 'Ok')
    await expect(page.getByText('Забыли пароль?')).toBeVisible()
    mend()
    await signIn()
    await expect(page).toHaveURL('/')
    await phone.openLink(`com.quorvane.veltrano://${place.address}`)
    // What has gone out by itself meanwhile leaves nothing to open.
    const hasArrived = expect.poll(arrived, { timeout: 60_000 }).toBe(1)
    await Promise.race([place.open?.(page), hasArrived])
    hasArrived.catch(() => {})
  },
  async 'the app is put away for two hours'({ page, phone }: Writer) {
    await page.clock.install()
    await phone.foreground(false)
    await page.clock.fastForward('02:00:00')
    await phone.foreground(true)
  },
  async 'the language is changed'({ page, phone, place, setOnline }: Writer) {
    const choose = async (now: string, next: string) => {
      await press(page, new RegExp(`^${now}:`))
      await press(page, next)
    }
    // Whoever leaves this form gives it up: its app ends instead.
    if (place.asks) await page.goto('/settings')
    else {
      await phone.openLink('com.quorvane.veltrano:///settings')
      await setOnline(false)
    }
    await choose('Язык', 'English')
    await choose('Language', 'Русский')
    await phone.openLink(`com.quorvane.veltrano://${place.address}`)
    await place.open?.(page)
    // Now the page gets the portal's words in the new language, while somebody writes in it.
    if (!place.asks) await setOnline(true)
  },
  async 'an earlier one still waits'({ page, place, setOnline, send, arrived }: Writer) {
    await setOnline(false)
    await send()
    const next = 'А это следом'
    await place.write?.(page, next)
    await send()
    await setOnline(true)
    await expect.poll(() => arrived(next)).toBe(1)
  },
  async 'the record is changed elsewhere'({ page, portal, place }: Writer) {
    const reopen = async () => {
      await page.goto(place.address)
      await place.open?.(page)
    }
    await expect.poll(() => drafts(page)).toContain(words)
    place.elsewhere!.change(portal.world)
    await reopen()
    await press(page, 'Мои правки')
    // Asked once.
    await reopen()
    await expect.poll(() => isWritten(page)).toBe(true)
    await expect(page.getByRole('alertdialog')).toHaveCount(0)
  },
  async 'the record is changed elsewhere as it stands open'({ page, portal, place, send }: Writer) {
    place.elsewhere!.change(portal.world)
    await send()
    await press(page, 'Мои правки')
  },
  async 'the record is changed elsewhere as it waits for the network'(writer: Writer) {
    const { page, portal, place, send, setOnline } = writer
    await setOnline(false)
    await send()
    await expect(page.getByText('Данные отправятся позже').first()).toBeVisible()
    await page.goto(place.address)
    place.elsewhere!.change(portal.world)
    await setOnline(true)
    await press(page, 'Мои правки')
  },
  async 'the record is deleted elsewhere'({ page, portal, place, send, arrived }: Writer) {
    place.elsewhere!.remove(portal.world)
    await send()
    // It arrives as a new one, or stays where it can be copied from.
    const isTold = page.getByText(/Не найдено|больше нет/).first()
    const isKept = async () => (await isTold.isVisible()) && (await isWritten(page))
    await expect.poll(async () => arrived() === 1 || (await isKept())).toBe(true)
    if (arrived() === 0) await isThanked(page, place, false)
    return 'over'
  },
  async 'the phone is turned, its keyboard open'({ page, phone }: Writer) {
    await page.setViewportSize({ width: 844, height: 390 })
    await (await writtenField(page)).click()
    await phone.keyboard(210)
    await expect.poll(() => isFieldSeen(page)).toBe(true)
  },
  async 'a second tap'({ page, portal, place, arrived }: Writer) {
    portal.slow(place.call, 300)
    const buttons = [place.send].flat().map(String)
    if (buttons.length > 1) await press(page, buttons[0]!)
    await page
      .getByRole('button', { name: buttons.at(-1), exact: true })
      .last()
      .dblclick()
    await expect.poll(arrived).toBe(1)
  },
}
type Interruption = keyof typeof interruptions

const beforeSending = [
  'the page is left',
  'the app ends',
  'the app is put away for two hours',
  'the language is changed',
]

const writtenField = (page: Page) =>
  page.evaluateHandle((words) => {
    const fields = [...document.querySelectorAll('textarea, input, [contenteditable=true]')]
    const textOf = (field: Element) => ('value' in field ? String(field.value) : field.textContent)
    return fields.reverse().find((field) => textOf(field).includes(words))!
  }, words)
interface Attaching extends Writer {
  /** The call that takes the file. */
  upload: string
  attach: () => Promise<unknown>
}

/** The same for what goes along with the words: they arrive together. */
const interruptedFiles = {
  async 'is still on its way'({ portal, upload, attach, send, arrived }: Attaching) {
    const answer = portal.slow(upload, 60_000)
    await attach()
    // The button is off, or waits for the file.
    await send({ timeout: 1500 }).catch(() => {})
    expect(arrived()).toBe(0)
    answer()
  },
  async 'is on its way as the app ends'({ page, portal, place, upload, attach }: Attaching) {
    const answer = portal.slow(upload, 60_000)
    const isAsked = page.waitForRequest((request) => /upload/i.test(request.url()))
    await attach()
    await isAsked
    await page.goto(place.address)
    answer()
    await place.open?.(page)
  },
  async 'has just arrived as the app ends'({ page, place, attach }: Attaching) {
    // The phone's database is too slow to forget it in time.
    await page.evaluate(() => {
      IDBObjectStore.prototype.delete = () => {
        throw new Error('The app has ended')
      }
    })
    await attach()
    await expect.poll(() => drafts(page)).toContain('7000001')
    await page.goto(place.address)
    await place.open?.(page)
  },
  async fails({ page, portal, upload, attach, send, arrived }: Attaching) {
    const mend = portal.refuse(upload, 504)
    await attach()
    await expect(page.getByText('Не удалось загрузить файл').first()).toBeVisible()
    await send()
    await expect(page.getByText('Не все файлы загрузились').first()).toBeVisible()
    expect(arrived()).toBe(0)
    mend()
    const again = page.getByRole('button', { name: /ещё раз/ })
    if (await again.isVisible()) await again.click()
  },
}
const filesOf = ({ along = {} }: Place) =>
  Object.entries(along).flatMap(([upload, attach]) =>
    Object.entries(interruptedFiles).map(([end, interrupt]) => ({
      interruption: `${upload.includes('tinymce') ? 'a pasted picture' : 'a file'} ${end}`,
      interrupt: (writer: Writer) =>
        interrupt({ ...writer, upload, attach: () => attach(writer.page) }),
    })),
  )

async function isThanked(page: Page, { thanks }: Place, expected: boolean) {
  if (thanks)
    await expect(page.getByText(thanks, { exact: true })).toBeVisible({ visible: expected })
}

/** Only the first signs in by hand, the others begin with what its phone kept. */
let kept: { session: [string, number]; entries: [string, string][] } | undefined

async function begin(page: Page, portal: Portal, signIn: () => Promise<void>) {
  if (kept) {
    portal.world.sessions.set(...kept.session)
    return page.addInitScript((entries) => {
      if (sessionStorage.getItem('begun')) return
      sessionStorage.setItem('begun', '1')
      for (const [name, value] of entries) localStorage.setItem(name, value)
    }, kept.entries)
  }
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  // What the app keeps is written as its page goes.
  await page.goto('/settings')
  const entries = await page.evaluate(() => Object.entries(localStorage))
  kept = { session: [...portal.world.sessions][0]!, entries }
}

/** On the screen, as text or in a field. */
const isWritten = (page: Page) =>
  page.evaluate((words) => {
    const fields = [...document.querySelectorAll('textarea, input')] as HTMLInputElement[]
    return [document.body.innerText, ...fields.map(({ value }) => value)].join().includes(words)
  }, words)

/** No button or list is busy, and nothing waits for the network. */
const isAtRest = (page: Page) =>
  page.evaluate(() => {
    const waits = Object.keys(localStorage).some((name) => /^quorvane\.(queue|unsent)/.test(name))
    return !waits && !document.querySelector('[aria-busy=true]')
  })

/** What the app would offer once more. */
const drafts = (page: Page) =>
  page.evaluate(() => {
    // What the open forms hold is written a moment later, or now.
    dispatchEvent(new Event('pagehide'))
    return Object.entries(localStorage)
      .filter(([name]) => name.startsWith('quorvane.drafts/'))
      .join('\n')
  })

/** Tries each form with each interruption. */
export function interrupted(places: Record<string, Place>) {
  for (const [name, place] of Object.entries(places)) {
    const columns = [
      ...Object.entries(interruptions).map(([interruption, interrupt]) => ({
        interruption,
        interrupt,
      })),
      ...filesOf(place),
    ]
    for (const { interruption, interrupt } of columns) {
      if (place.except?.[interruption as Interruption]) continue
      if (!place.write && beforeSending.includes(interruption)) continue
      if (interruption === 'an earlier one still waits' && !place.waits) continue
      if (interruption === 'a second tap' && typeof place.send === 'function') continue
      const hasWords = place.write && !place.choice && !place.shown
      if (interruption === 'the phone is turned, its keyboard open' && !hasWords) continue
      if (interruption.includes('elsewhere') && !place.elsewhere) continue
      if (interruption.includes('as it waits') && !place.isQueued) continue

      test(`${name}: ${interruption}`, async ({ page, portal, phone, setOnline, signIn }) => {
        const kept = () => {
          const plain = (_: string, value: unknown) =>
            value instanceof Map || value instanceof Set ? [...value] : value
          return JSON.stringify(place.kept(portal.world, words), plain)
        }
        const arrived = (text = place.choice ?? words) => kept().split(text).length - 1
        // By their ids files are found in what the portal has.
        portal.world.files.push({ id: 7_000_000, name: '', type: '', bytes: new ArrayBuffer() })
        const send = async (options?: { timeout: number }) => {
          if (typeof place.send === 'function') return void (await place.send(page, words))
          const buttons = [place.send]
            .flat()
            .map((name) => page.getByRole('button', { name, exact: true }).last())
          // After a failure the question is still there.
          const isAsked = buttons.length > 1 && (await buttons[1]!.isVisible())
          // oxlint-disable-next-line no-await-in-loop -- one after the other
          for (const button of isAsked ? buttons.slice(1) : buttons) await button.click(options)
        }
        place.prepare?.(portal.world)
        await begin(page, portal, signIn)
        await page.goto(place.address)
        await place.open?.(page)
        await place.write?.(page, words)
        // Where nothing is written it may not be there yet.
        if (typeof place.send !== 'function') {
          const button = page.getByRole('button', { name: [place.send].flat()[0], exact: true })
          await expect(button.last()).toBeVisible()
        }

        const writer = { page, portal, phone, setOnline, signIn, place, send, arrived }
        if ((await interrupt(writer)) === 'over') return
        const isThere = async () => (await place.shown?.(page).isVisible()) || isWritten(page)
        // A choice shows by what is sent in the end.
        if (!place.choice)
          await expect.poll(async () => arrived() > 0 || (await isThere())).toBe(true)
        // What is on its way or waits for the network goes out by itself.
        await expect
          .poll(() => isAtRest(page), { timeout: 1500 })
          .toBe(true)
          .catch(() => {})
        // Said also when only the answer was lost.
        const hasFailed = await page.getByText(/^(Не отправлено|Ответы ещё не)/).isVisible()
        if (hasFailed && place.again) await place.again(page, words)
        else if (arrived() === 0) {
          const ok = page.getByRole('alertdialog').getByRole('button', { name: 'Ok' })
          if (await ok.isVisible()) await ok.click()
          await send()
        }
        await expect.poll(arrived).toBe(1)
        if (!interruption.includes('on their way'))
          await expect.poll(() => drafts(page)).not.toContain(words)
        // Nothing comes after them.
        await expect.poll(() => isAtRest(page)).toBe(true)
        expect(arrived()).toBe(1)
        const withFile = /^a (file|pasted)/.test(interruption)
        const files = portal.world.files.filter(({ id }) => kept().includes(String(id)))
        expect(files).toHaveLength(withFile ? 1 : 0)
      })
    }
  }
}
