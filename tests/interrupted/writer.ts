import type { Page } from '@playwright/test'
import { expect, type Fixtures } from '../journey'
import type { Place } from './table'

export const words = 'Дописать, что бы ни случилось'

/** The first test signs in, the others start with its session and storage. */
let firstSession: { session: [string, number]; entries: [string, string][] } | undefined

type Journey = Pick<Fixtures, 'portal' | 'phone' | 'setOnline' | 'signIn'> & { page: Page }

/** The user's actions at a form, and what has become of the text. */
export function writerAt(place: Place, journey: Journey) {
  const { page, portal, phone, signIn } = journey

  const savedJson = () => {
    const plain = (_: string, value: unknown) =>
      value instanceof Map || value instanceof Set ? [...value] : value
    return JSON.stringify(place.savedData(portal.world, words), plain)
  }

  const buttons = (typeof place.send === 'function' ? [] : [place.send].flat()).map((name) =>
    page.getByRole('button', { name, exact: true }).last(),
  )

  /** Whether the button is enabled. */
  const canSend = async () =>
    !buttons[0] || ((await buttons[0].isVisible()) && buttons[0].isEnabled())

  async function send(options?: { timeout: number }) {
    if (typeof place.send === 'function') return void (await place.send(page, words))
    // After an error the question is still open.
    const isAsked = buttons.length > 1 && (await buttons[1]!.isVisible())
    for (const button of isAsked ? buttons.slice(1) : buttons) await button.click(options)
  }

  return {
    ...journey,
    place,
    canSend,
    send,
    /** Sends if the button is enabled. */
    async trySend() {
      if (await canSend()) await send({ timeout: 1500 }).catch(() => {})
    },

    async begin() {
      if (firstSession) {
        portal.world.sessions.set(...firstSession.session)
        return page.addInitScript((entries) => {
          if (sessionStorage.getItem('begun')) return
          sessionStorage.setItem('begun', '1')
          for (const [name, value] of entries) localStorage.setItem(name, value)
        }, firstSession.entries)
      }
      await page.goto('/')
      await signIn()
      await expect(page).toHaveURL('/')
      // The app writes its storage when the page is left.
      await page.goto('/settings')
      const entries = await page.evaluate(() => Object.entries(localStorage))
      firstSession = { session: [...portal.world.sessions][0]!, entries }
    },
    /** Starts the app at the form. */
    async start() {
      await page.goto(place.address)
      await place.open?.(page)
    },
    /** Opens the form by a link, without a restart. */
    async comeBack() {
      await phone.openLink(`com.quorvane.veltrano://${place.address}`)
      await place.open?.(page)
    },

    /** How often the portal's data contains the text. */
    arrived: (text = place.choice ?? words) => savedJson().split(text).length - 1,
    /** Uploaded files that the portal's data refers to. */
    arrivedFiles: () => portal.world.files.filter(({ id }) => savedJson().includes(String(id))),
    /** Whether the text is on the screen or in a field. */
    isWritten: () =>
      page.evaluate((words) => {
        const fields = [...document.querySelectorAll('textarea, input')] as HTMLInputElement[]
        return [document.body.innerText, ...fields.map(({ value }) => value)].join().includes(words)
      }, words),
    /** The stored drafts. */
    drafts: () =>
      page.evaluate(() => {
        // Makes open forms store their drafts at once.
        dispatchEvent(new Event('pagehide'))
        return Object.entries(localStorage)
          .filter(([name]) => name.startsWith('quorvane.drafts/'))
          .join('\n')
      }),
    /** Nothing is loading or waiting for the network. */
    isIdle: () =>
      page.evaluate(() => {
        const waits = Object.keys(localStorage).some((name) =>
          /^quorvane\.(queue|unsent)/.test(name),
        )
        return !waits && !document.querySelector('[aria-busy=true]')
      }),
    async expectSuccess(visible: boolean) {
      if (place.successText)
        await expect(page.getByText(place.successText, { exact: true })).toBeVisible({ visible })
    },
  }
}

export type Writer = ReturnType<typeof writerAt>
