import type { Page } from '@playwright/test'
import { expect, type Fixtures } from '../journey'
import type { Place } from './table'

export const words = 'Дописать, что бы ни случилось'

/** Only the first signs in by hand, the others begin with what its phone kept. */
let kept: { session: [string, number]; entries: [string, string][] } | undefined

type Journey = Pick<Fixtures, 'portal' | 'phone' | 'setOnline' | 'signIn'> & { page: Page }

/** Somebody at a form: what they do there, and what becomes of their words. */
export function writerAt(place: Place, journey: Journey) {
  const { page, portal, phone, signIn } = journey

  const held = () => {
    const plain = (_: string, value: unknown) =>
      value instanceof Map || value instanceof Set ? [...value] : value
    return JSON.stringify(place.savedData(portal.world, words), plain)
  }

  const buttons = (typeof place.send === 'function' ? [] : [place.send].flat()).map((name) =>
    page.getByRole('button', { name, exact: true }).last(),
  )

  /** The button is on; where there is none, one always can. */
  const canSend = async () =>
    !buttons[0] || ((await buttons[0].isVisible()) && buttons[0].isEnabled())

  async function send(options?: { timeout: number }) {
    if (typeof place.send === 'function') return void (await place.send(page, words))
    // After a failure the question is still there.
    const isAsked = buttons.length > 1 && (await buttons[1]!.isVisible())
    for (const button of isAsked ? buttons.slice(1) : buttons) await button.click(options)
  }

  return {
    ...journey,
    place,
    canSend,
    send,
    /** The same where the button may be off, or go off at this moment. */
    async trySend() {
      if (await canSend()) await send({ timeout: 1500 }).catch(() => {})
    },

    async begin() {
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
    },
    /** Starts the app at the form. */
    async start() {
      await page.goto(place.address)
      await place.open?.(page)
    },
    /** Comes back to it by a link, as the app runs. */
    async comeBack() {
      await phone.openLink(`com.quorvane.veltrano://${place.address}`)
      await place.open?.(page)
    },

    /** How many times the portal has the words. */
    arrived: (text = place.choice ?? words) => held().split(text).length - 1,
    /** By their ids files are found in what the portal has. */
    arrivedFiles: () => portal.world.files.filter(({ id }) => held().includes(String(id))),
    /** On the screen, as text or in a field. */
    isWritten: () =>
      page.evaluate((words) => {
        const fields = [...document.querySelectorAll('textarea, input')] as HTMLInputElement[]
        return [document.body.innerText, ...fields.map(({ value }) => value)].join().includes(words)
      }, words),
    /** What the app would offer once more. */
    drafts: () =>
      page.evaluate(() => {
        // What the open forms hold is written a moment later, or now.
        dispatchEvent(new Event('pagehide'))
        return Object.entries(localStorage)
          .filter(([name]) => name.startsWith('quorvane.drafts/'))
          .join('\n')
      }),
    /** No button or list is busy, and nothing waits for the network. */
    isAtRest: () =>
      page.evaluate(() => {
        const waits = Object.keys(localStorage).some((name) =>
          /^quorvane\.(queue|unsent)/.test(name),
        )
        return !waits && !document.querySelector('[aria-busy=true]')
      }),
    async expectThanks(visible: boolean) {
      if (place.successText)
        await expect(page.getByText(place.successText, { exact: true })).toBeVisible({ visible })
    },
  }
}

export type Writer = ReturnType<typeof writerAt>
