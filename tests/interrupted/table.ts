import { existsSync, writeFileSync } from 'node:fs'
import type { Locator, Page } from '@playwright/test'
import type { World } from '../../portal/world'
import { chooseFiles, expect, test, writeIn } from '../journey'
import { interruptionsOf, type Interruption } from './interruptions'
import { words, writerAt } from './writer'

/**
 * Wherever people write, whatever interrupts them: their words are there again or have arrived, once.
 * A new form gets a row in one of the specs beside this file, and all interruptions with it; a new
 * interruption gets a column in `interruptions.ts`, and all forms with it.
 */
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
  /** What is sent without a network goes out by itself later. */
  isQueued?: boolean
  /** Leaving the page gives up what was written, and is asked about. */
  asks?: boolean
  /** The button that sends; where a question comes first, also the one that answers it; or all that it takes. */
  send: string | [asks: string, answers: string] | ((page: Page, words: string) => Promise<unknown>)
  /** Sends what stands there as "not sent", where the form is free for the next words. */
  again?: (page: Page, words: string) => Promise<unknown>
  /** The call that brings the words to the portal, and what of its world then holds them. */
  call: string
  savedData: (world: World, words: string) => unknown
  /** Where people choose instead of writing: the choice as the portal keeps it. */
  choice?: string
  /** What the app says only once the portal has them. */
  successText?: string
  /** The portal tells nobody whether it has them: without an answer the app can't say it either. */
  isUntold?: boolean
  /** What can go along with the words, by the call that takes it: `attach`, `pastePicture`. */
  attachments?: Record<string, (page: Page) => Promise<unknown>>
  /** For a form that changes a record: what is done to the same words on the portal's website meanwhile. */
  concurrentEdit?: { change: (world: World) => unknown; remove: (world: World) => unknown }
  /** What is meant to be otherwise here, and why. */
  except?: Partial<Record<Interruption, string>>
}

export const inWindow = (page: Page, words: string) =>
  writeIn(page.getByRole('dialog').getByRole('textbox').last(), words)
export const attach = (button: string | RegExp) => (page: Page) =>
  chooseFiles(page.getByRole('button', { name: button }).last())
/** A photo that has the words as its name. Where only pictures fit, a sheet offers the camera first. */
export async function choosePhoto(page: Page, words: string, button = 'Выбрать из галереи') {
  // Chosen once more it is the same one, by its time, too.
  const photo = test.info().outputPath(`${words}.png`)
  const bytes = 'R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'
  if (!existsSync(photo)) writeFileSync(photo, bytes, 'base64')
  await chooseFiles(page.getByRole('button', { name: button }), photo)
  // No phone ends the app within the few milliseconds that it takes to keep the photo.
  await page.evaluate(async () => {
    const opening = indexedDB.open('drafts')
    await new Promise((done) => opening.addEventListener('success', done))
    const count = opening.result.transaction('files').objectStore('files').count()
    await new Promise((done) => count.addEventListener('success', done))
    opening.result.close()
  })
}

/** Tries each form with each interruption. */
export function interrupted(places: Record<string, Place>) {
  for (const [name, place] of Object.entries(places)) {
    for (const [interruption, interrupt] of interruptionsOf(place)) {
      test(`${name}: ${interruption}`, async ({ page, portal, phone, setOnline, signIn }) => {
        const writer = writerAt(place, { page, portal, phone, setOnline, signIn })
        const { send, arrived, drafts, isAtRest, isWritten } = writer
        // By their ids files are found in what the portal has.
        portal.world.files.push({ id: 7_000_000, name: '', type: '', bytes: new ArrayBuffer() })
        place.prepare?.(portal.world)
        await writer.begin()
        await writer.start()
        await place.write?.(page, words)
        // Where nothing is written it may not be there yet.
        await expect.poll(writer.canSend).toBe(true)

        if ((await interrupt(writer)) === 'over') return
        const isThere = async () => (await place.shown?.(page).isVisible()) || isWritten()
        // A choice shows by what is sent in the end.
        if (!place.choice)
          await expect.poll(async () => arrived() > 0 || (await isThere())).toBe(true)
        // What is on its way or waits for the network goes out by itself.
        await expect
          .poll(isAtRest, { timeout: 1500 })
          .toBe(true)
          .catch(() => {})
        // What a slow portal may still have taken is looked for before it goes out again.
        await expect(page.locator('button[aria-busy=true]')).toHaveCount(0, { timeout: 10_000 })
        // Said also when only the answer was lost.
        const hasFailed = await page.getByText(/^(Не отправлено|Ответы ещё не)/).isVisible()
        if (hasFailed && place.again) await place.again(page, words)
        else if (arrived() === 0) {
          const ok = page.getByRole('alertdialog').getByRole('button', { name: 'Ok' })
          if (await ok.isVisible()) await ok.click()
          await send()
        }
        await expect.poll(arrived).toBe(1)
        if (!interruption.includes('on their way')) await expect.poll(drafts).not.toContain(words)
        // Nothing comes after them.
        await expect.poll(isAtRest).toBe(true)
        expect(arrived()).toBe(1)
        const withFile = /^a (file|pasted)/.test(interruption)
        expect(writer.arrivedFiles()).toHaveLength(withFile ? 1 : 0)
      })
    }
  }
}
