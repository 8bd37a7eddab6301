import { test as base, expect, type FileChooser, type Locator, type Page } from '@playwright/test'
import { createPortal, type Portal } from '../portal'
import type { ListManner } from '../portal/manners'
import { exampleSignIn } from '../portal/world'
import { installPhone, type Phone } from './phone'
import { installStreams } from './streams'

const portalOrigin = 'http://localhost:8200'
/** For a portal that moves: `portal.world.settings.movedTo`. */
export const newAddress = 'http://localhost:8201'

export interface Fixtures {
  /** Slows the page's processor so many times. */
  slowness: number
  /** How the mock portal orders and pages its lists. */
  lists: readonly ListManner[]
  /** `click` taps with a finger, as phones have no mouse. */
  taps: boolean
  finger: void
  processor: void
  /** Fails the journey if the content security policy has blocked something of the app. */
  policy: void
  /** Fails the journey at an uncaught error of the app's code. */
  faults: void
  /** Fails the journey if a window had no accessible name. */
  names: void
  /** Each test has a mock portal of its own. */
  portal: Portal
  phone: Phone
  /** Signs in on the sign-in page. */
  signIn: (who?: { login: string; password: string }) => Promise<void>
  /** Switches the phone's network. */
  setOnline: (isOnline: boolean) => Promise<void>
}

export const test = base.extend<Fixtures>({
  slowness: [1, { option: true }],
  lists: [[], { option: true }],
  taps: [true, { option: true }],
  finger: [
    async ({ page, taps }, use) => {
      const locator: Clickable = Object.getPrototypeOf(page.locator('body'))
      const { click } = locator
      if (taps) locator.click = tapOrClick(click)
      await use()
      locator.click = click
    },
    { auto: true },
  ],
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
    async ({ page, lists }, use) => {
      const portal = createPortal({ origin: portalOrigin, lists })
      await answerBy(portal, page)
      await use(portal)
    },
    { auto: true },
  ],
  policy: [
    async ({ page }, use) => {
      const violations: string[] = []
      page.on('console', (message) => {
        // The HTML cleaner parses foreign texts in an inert document, where the browser still warns of handlers.
        const isText = message.text().startsWith('Executing inline event handler')
        if (/Content Security Policy/i.test(message.text()) && !isText)
          violations.push(message.text())
      })
      await use()
      expect(violations).toEqual([])
    },
    { auto: true },
  ],
  faults: [
    async ({ page }, use) => {
      const faults: string[] = []
      // Only the app's errors have a file in /assets/, not those of `page.evaluate`.
      page.on('pageerror', ({ stack = '' }) => stack.includes('/assets/') && faults.push(stack))
      await use()
      expect(faults).toEqual([])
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
        const check = () => {
          for (const dialog of dialogs) {
            if (dialog.matches('[role$=dialog]:not([aria-label], [aria-labelledby])'))
              console.error('Nameless window', dialog.className)
          }
        }
        new MutationObserver(check).observe(document, { childList: true, subtree: true })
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
      // By key: the portal's greeting may still load and move the button.
      await page.getByRole('button', { name: 'Войти', exact: true }).press('Enter')
    })
  },
  setOnline: async ({ phone, portal }, use) => {
    let reconnect: (() => void) | undefined
    await use(async (isOnline) => {
      if (isOnline) reconnect?.()
      else reconnect = portal.disconnect('* /*')
      await phone.network(isOnline)
    })
  },
})

type Clickable = Pick<Locator, 'click'>
let tappedAt = 0

/**
 * Taps as fast as a quick user, who first sees what is there: the app ignores the second tap of a double tap, and one
 * that meets a window which has just opened.
 */
function tapOrClick(click: Locator['click']): Locator['click'] {
  return async function (this: Locator, options = {}) {
    const { button, clickCount, delay, modifiers, ...others } = options
    if (button || clickCount || delay || modifiers) return click.call(this, options)
    await this.waitFor({ timeout: options.timeout })
    const pause = Math.max(350, tappedAt + 520 - Date.now())
    await new Promise((resolve) => setTimeout(resolve, pause))
    await this.tap(others)
    tappedAt = Date.now()
  }
}
/** For wide screens. */
export const clickByMouse = (target: Locator) => target.click({ button: 'left' })

/**
 * Answers the page's requests to the portal. `page.route` isn't used, as it would intercept all requests and
 * switch off the browser's cache.
 */
async function answerBy(portal: Portal, page: Page) {
  await installStreams(page, portal)
  const devtools = await page.context().newCDPSession(page)
  devtools.on('Fetch.requestPaused', async ({ requestId, request }) => {
    const { url, method, headers, postDataEntries = [] } = request
    const body = Buffer.concat(
      postDataEntries.map(({ bytes = '' }) => Buffer.from(bytes, 'base64')),
    )
    const isSent = !['GET', 'HEAD'].includes(method)
    try {
      const answer = await portal.fetch(
        new Request(url, { method, headers, body: isSent ? body : undefined }),
      )
      await devtools.send('Fetch.fulfillRequest', {
        requestId,
        responseCode: answer.status,
        responseHeaders: [...answer.headers].map(([name, value]) => ({ name, value })),
        body: Buffer.from(await answer.arrayBuffer()).toString('base64'),
      })
    } catch {
      const failure = { requestId, errorReason: 'ConnectionFailed' } as const
      // Fails when the page has closed.
      await devtools.send('Fetch.failRequest', failure).catch(() => {})
    }
  })
  const patterns = [portalOrigin, newAddress].map((address) => ({ urlPattern: `${address}/*` }))
  await devtools.send('Fetch.enable', { patterns })
}

/** A second window of the same browser, whose network is switched separately. */
export async function secondWindow(page: Page, portal: Portal) {
  const window = await page.context().newPage()
  await answerBy(portal, window)
  return { window, phone: await installPhone(window) }
}

/** Signs in and opens a page. */
export async function open(page: Page, signIn: () => Promise<void>, address: string) {
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  await page.goto(address)
}

/**
 * Lets requests for the app's files fail until the returned function is called. `page.unroute` would leave a
 * request without an answer that is sent just then.
 */
export async function loseFiles(page: Page, files: string | RegExp): Promise<() => void> {
  let isLost = true
  await page.route(files, (route) => (isLost ? route.abort('connectionfailed') : route.continue()))
  return () => void (isLost = false)
}

/** Waits for the portal's answer, not the one to the browser's preflight request. */
export const answered = (page: Page, address: RegExp) =>
  page.waitForResponse(
    (answer) => address.test(answer.url()) && answer.request().method() !== 'OPTIONS',
  )

/** Waits for the focus, which the field may get by itself, then types. */
export async function type(field: Locator, text: string) {
  await expect(field).toBeFocused()
  await field.page().keyboard.type(text)
}
/** Clicks into an editor and types. */
export async function writeIn(editor: Locator, text: string) {
  await editor.click()
  await type(editor, text)
}

/** Clicks a button, in the topmost window if there are several. */
export const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click()

export const file = (name: string, mimeType = 'application/pdf') => ({
  name,
  mimeType,
  buffer: Buffer.from('%PDF'),
})
/**
 * Chooses files by the button that opens the phone's file chooser. For a photo that is "Выбрать из галереи", in
 * the sheet that the form's button opens.
 */
export async function chooseFiles(
  button: Locator,
  files: Parameters<FileChooser['setFiles']>[0] = file('Смета.pdf'),
) {
  const [chooser] = await Promise.all([button.page().waitForEvent('filechooser'), button.click()])
  await chooser.setFiles(files)
}

/** Pastes a copied picture. */
export async function pastePicture(editor: Locator) {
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

/**
 * Returns a function that taps at a given time, in seconds after the first tap. The app tells a double tap by
 * the time between two taps, which would vary on a busy machine.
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

/** Scrolls a list until the row is there: portals differ in the page that has it. */
export async function readTo(rows: Locator, text: string | RegExp): Promise<Locator> {
  // The lists of other tabs are inert.
  const inView = rows.and(rows.page().locator(':not([inert] *)'))
  const row = inView.filter({ hasText: text }).first()
  await expect(async () => {
    if (!(await row.isVisible())) await inView.last().scrollIntoViewIfNeeded({ timeout: 1000 })
    await expect(row).toBeVisible({ timeout: 500 })
  }).toPass()
  return row
}

/** Opens the side menu and chooses an entry. */
export async function choose(page: Page, entry: string) {
  await page.getByRole('button', { name: 'Меню' }).click()
  await page.getByRole('navigation').getByText(entry, { exact: true }).click()
}

export { expect }
