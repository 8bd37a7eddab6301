import { test as base, expect, type Locator, type Page } from '@playwright/test'
import { createPortal, type Portal } from '../portal'
import { exampleSignIn } from '../portal/world'
import { installPhone, type Phone } from './phone'
import { installStreams } from './streams'

const portalOrigin = 'http://localhost:8200'

interface Fixtures {
  /** How many times the page's processor is slowed. */
  slowness: number
  processor: void
  /** Fails a journey in which the content security policy has held back something of the app's own. */
  policy: void
  /** Fails one in which a window has come that a screen reader has no name for. */
  names: void
  /** The test's own portal: nobody else's requests reach it. */
  portal: Portal
  phone: Phone
  /** Goes through the sign-in page as a user does. */
  signIn: (who?: { login: string; password: string }) => Promise<void>
  /** Takes the network away from the phone, or gives it back. */
  setOnline: (isOnline: boolean) => Promise<void>
}

export const test = base.extend<Fixtures>({
  slowness: [1, { option: true }],
  processor: [
    async ({ page, slowness }, use) => {
      if (slowness > 1) {
        const devtools = await page.context().newCDPSession(page)
        await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
      }
      await use()
    },
    { auto: true },
  ],
  portal: [
    async ({ page }, use) => {
      const portal = createPortal({ origin: portalOrigin })
      await answerBy(portal, page)
      await use(portal)
    },
    { auto: true },
  ],
  policy: [
    async ({ page }, use) => {
      const held: string[] = []
      page.on('console', (message) => {
        // The cleaner reads foreign texts where nothing runs, yet the browser names their handlers.
        const isText = message.text().startsWith('Executing inline event handler')
        if (/Content Security Policy/i.test(message.text()) && !isText) held.push(message.text())
      })
      await use()
      expect(held).toEqual([])
    },
    { auto: true },
  ],
  names: [
    async ({ page }, use) => {
      const nameless = new Set<string>()
      page.on('console', (message) => {
        if (message.text().startsWith('Nameless window')) nameless.add(message.text())
      })
      await page.addInitScript(() => {
        const dialogs = document.getElementsByTagName('section')
        const look = () => {
          for (const dialog of dialogs) {
            if (dialog.matches('[role$=dialog]:not([aria-label], [aria-labelledby])'))
              console.error('Nameless window', dialog.className)
          }
        }
        new MutationObserver(look).observe(document, { childList: true, subtree: true })
      })
      await use()
      expect([...nameless]).toEqual([])
    },
    { auto: true },
  ],
  phone: [
    async ({ page }, use) => {
      await use(await installPhone(page))
    },
    { auto: true },
  ],
  signIn: async ({ page }, use) => {
    await use(async ({ login, password } = exampleSignIn) => {
      await page.getByLabel('Почта или логин').fill(login)
      await page.getByLabel('Пароль', { exact: true }).fill(password)
      await page.getByRole('checkbox').check()
      // The portal's greeting may still move the button.
      await page.getByRole('button', { name: 'Войти', exact: true }).press('Enter')
    })
  },
  setOnline: async ({ phone, portal }, use) => {
    let reconnect: (() => void) | undefined
    await use(async (isOnline) => {
      if (isOnline) reconnect?.()
      else reconnect = portal.cut('* /*')
      await phone.network(isOnline)
    })
  },
})

/** What a window of the browser asks is answered by the test's portal. */
async function answerBy(portal: Portal, page: Page) {
  await installStreams(page, portal)
  await page.route(`${portalOrigin}/**`, async (route) => {
    const asked = route.request()
    const isSent = !['GET', 'HEAD'].includes(asked.method())
    const request = new Request(asked.url(), {
      method: asked.method(),
      headers: await asked.allHeaders(),
      body: isSent ? (asked.postDataBuffer() as BodyInit | null) : undefined,
    })
    try {
      const answer = await portal.fetch(request)
      await route.fulfill({
        status: answer.status,
        headers: Object.fromEntries(answer.headers),
        body: Buffer.from(await answer.arrayBuffer()),
      })
    } catch {
      await route.abort('connectionfailed').catch(() => {})
    }
  })
}

/** A second window of the same browser, with a network of its own to lose. */
export async function secondWindow(page: Page, portal: Portal) {
  const window = await page.context().newPage()
  await answerBy(portal, window)
  return { window, phone: await installPhone(window) }
}

/** Signs in and goes straight to a page. */
export async function open(page: Page, signIn: () => Promise<void>, address: string) {
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  await page.goto(address)
}

/** Types into a field that has the focus, or gets it by itself: letters go nowhere before. */
export async function type(field: Locator, text: string) {
  await expect(field).toBeFocused()
  await field.page().keyboard.type(text)
}

/**
 * A finger that taps at moments of its own, in seconds after the first: the time between two taps says
 * what they mean, and a busy machine needs longer for it.
 */
export async function finger(page: Page) {
  const touch = await page.context().newCDPSession(page)
  const start = Date.now() / 1000
  return async (x: number, y: number, after = 0) => {
    const timestamp = start + after
    const touchPoints = [{ x, y }]
    await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp })
    await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp })
  }
}

/** Opens the side menu and chooses an entry. */
export async function choose(page: Page, entry: string) {
  await page.getByRole('button', { name: 'Меню' }).click()
  await page.getByRole('navigation').getByText(entry, { exact: true }).click()
}

export { expect }
