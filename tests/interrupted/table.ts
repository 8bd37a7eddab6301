import { existsSync, writeFileSync } from 'node:fs'
import type { Locator, Page } from '@playwright/test'
import type { World } from '../../portal/world'
import { chooseFiles, expect, test, writeIn } from '../journey'
import { interruptionsOf, type Interruption } from './interruptions'
import { words, writerAt } from './writer'

/**
 * Tests every form with every interruption: afterwards its text is restored or has arrived once.
 * Add a row for a new form to one of the specs beside this file, and a column for a new interruption to
 * `interruptions.ts`.
 */
export interface Place {
  address: string
  /** Changes the example data. */
  prepare?: (world: World) => unknown
  /** Opens the form, if the page isn't one itself. */
  open?: (page: Page) => Promise<unknown>
  /** Missing where a single tap sends: there is no text to lose. */
  write?: (page: Page, words: string) => Promise<unknown>
  /** Shows that the input was restored, where that isn't text. */
  shown?: (page: Page) => Locator
  /** Without a network the sent text waits beside the form, which is empty for the next one. */
  waits?: boolean
  /** Without a network the text is sent later by itself. */
  isQueued?: boolean
  /** Leaving the page asks whether to discard the text. */
  asks?: boolean
  /** The button that sends, with the one that confirms it if the app asks first; or a function. */
  send: string | [asks: string, answers: string] | ((page: Page, words: string) => Promise<unknown>)
  /** Sends a text again that is marked as "not sent" beside the form. */
  again?: (page: Page, words: string) => Promise<unknown>
  /** The call that sends the text, and the portal's data that then contains it. */
  call: string
  savedData: (world: World, words: string) => unknown
  /** For a choice instead of a text: the portal's value of it. */
  choice?: string
  /** Shown only after the portal has confirmed the text. */
  successText?: string
  /** Without an answer the app can't find out whether the portal has the text. */
  isUnconfirmed?: boolean
  /** Adds a file or picture (`attach`, `pastePicture`), by the call that uploads it. */
  attachments?: Record<string, (page: Page) => Promise<unknown>>
  /** For a form that changes a record: changes or deletes the record on the portal meanwhile. */
  concurrentEdit?: { change: (world: World) => unknown; remove: (world: World) => unknown }
  /** Interruptions left out, with the reason. */
  except?: Partial<Record<Interruption, string>>
}

export const inWindow = (page: Page, words: string) =>
  writeIn(page.getByRole('dialog').getByRole('textbox').last(), words)
export const attach = (button: string | RegExp) => (page: Page) =>
  chooseFiles(page.getByRole('button', { name: button }).last())
/** Chooses a photo with the text as its name. For pictures a sheet offers the camera first. */
export async function choosePhoto(page: Page, words: string, button = 'Выбрать из галереи') {
  // Written once, so that a second choice has the same modification time.
  const photo = test.info().outputPath(`${words}.png`)
  const bytes = 'R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'
  if (!existsSync(photo)) writeFileSync(photo, bytes, 'base64')
  await chooseFiles(page.getByRole('button', { name: button }), photo)
  // Waits until the app has stored the photo.
  await page.evaluate(async () => {
    const opening = indexedDB.open('drafts')
    await new Promise((done) => opening.addEventListener('success', done))
    const count = opening.result.transaction('files').objectStore('files').count()
    await new Promise((done) => count.addEventListener('success', done))
    opening.result.close()
  })
}

/** Makes a test of each form with each interruption. */
export function interrupted(places: Record<string, Place>) {
  // Faster; each form has a journey with taps.
  test.use({ taps: false })
  for (const [name, place] of Object.entries(places)) {
    for (const [interruption, interrupt] of interruptionsOf(place)) {
      test(`${name}: ${interruption}`, async ({ page, portal, phone, setOnline, signIn }) => {
        const writer = writerAt(place, { page, portal, phone, setOnline, signIn })
        const { send, arrived, drafts, isIdle, isWritten } = writer
        // Uploaded files get ids that can be found in the portal's data.
        portal.world.files.push({ id: 7_000_000, name: '', type: '', bytes: new ArrayBuffer() })
        place.prepare?.(portal.world)
        await writer.begin()
        await writer.start()
        await place.write?.(page, words)
        await expect.poll(writer.canSend).toBe(true)

        if ((await interrupt(writer)) === 'over') return
        const isThere = async () => (await place.shown?.(page).isVisible()) || isWritten()
        // A choice is checked by the value that is sent.
        if (!place.choice)
          await expect.poll(async () => arrived() > 0 || (await isThere())).toBe(true)
        // A text that is on its way or in the queue needs no second tap.
        await expect
          .poll(isIdle, { timeout: 1500 })
          .toBe(true)
          .catch(() => {})
        // The app first checks whether the portal has the text already.
        await expect(page.locator('button[aria-busy=true]')).toHaveCount(0, { timeout: 10_000 })
        // Also shown when only the answer was lost.
        const hasFailed = await page.getByText(/^(Не отправлено|Ответы ещё не)/).isVisible()
        if (hasFailed && place.again) await place.again(page, words)
        else if (arrived() === 0) {
          const ok = page.getByRole('alertdialog').getByRole('button', { name: 'Ok' })
          if (await ok.isVisible()) await ok.click()
          await send()
        }
        await expect.poll(arrived).toBe(1)
        if (!interruption.includes('during the request'))
          await expect.poll(drafts).not.toContain(words)
        // No second copy follows.
        await expect.poll(isIdle).toBe(true)
        expect(arrived()).toBe(1)
        const withFile = /^a (file|pasted)/.test(interruption)
        expect(writer.arrivedFiles()).toHaveLength(withFile ? 1 : 0)
      })
    }
  }
}
