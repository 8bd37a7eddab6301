import type { Page } from '@playwright/test'

/** What comes with a notification: a link, or an event with its values as JSON. */
interface Push {
  url?: string
  event?: string
  data?: string
}

/**
 * A phone for the browser: the bridge that the packed app finds on a real one, kept by the test. It
 * raises the phone's events and remembers what the app asked of it.
 */
export interface Phone {
  pressBack(): Promise<void>
  openLink(url: string): Promise<void>
  /** The user comes back from the page that lay over the app. */
  closeBrowser(): Promise<void>
  tapPush(push: Push): Promise<void>
  /** The app is closed; a tap on a notification starts it. */
  startByPush(push: Push): Promise<void>
  network(isOnline: boolean): Promise<void>
  /** Like any phone it makes the web view shorter for the keyboard, before or after it tells the app. */
  keyboard(height: number, order?: 'view first' | 'event first'): Promise<void>
  foreground(isActive: boolean): Promise<void>
  /** What the app asked for, as "Browser.open" with its arguments. */
  calls(method: string): Promise<Record<string, unknown>[]>
  /** Notifications for somebody come to this phone. */
  receivesPushes(): Promise<boolean>
}

/** In place of the phone: what is packed has its code at hand, a browser's comes from a server and can get lost. */
export const inBrowser = (page: Page) =>
  page.addInitScript(() => {
    Object.assign(window, { Capacitor: undefined, CapacitorCustomPlatform: undefined })
  })

export interface Bridge {
  raise(plugin: string, event: string, data: unknown): void
  calls: { method: string; options: Record<string, unknown> }[]
}

export async function installPhone(page: Page, platform: 'android' | 'ios' = 'android') {
  await page.addInitScript((platform) => {
    type Callback = (data: unknown) => void
    const listeners = new Map<string, Callback[]>()
    const startedBy = sessionStorage.getItem('startedBy')
    const bridge: Bridge = {
      calls: [],
      raise: (plugin, event, data) => {
        for (const listener of listeners.get(`${plugin}.${event}`) ?? []) listener(data)
      },
    }
    const answers: Record<string, unknown> = {
      'Device.getInfo': { model: 'Test', operatingSystem: platform, osVersion: '14', platform },
      'Device.getLanguageCode': { value: 'ru' },
      'PushNotifications.checkPermissions': { receive: 'granted' },
      'PushNotifications.requestPermissions': { receive: 'granted' },
    }
    const plugins: Record<string, string[]> = {
      App: ['minimizeApp'],
      Browser: ['open', 'close'],
      Device: ['getInfo', 'getLanguageCode'],
      Keyboard: ['show'],
      Network: ['getStatus'],
      PushNotifications: [
        'checkPermissions',
        'requestPermissions',
        'register',
        'unregister',
        'removeAllDeliveredNotifications',
      ],
      SplashScreen: ['hide'],
      StatusBar: ['setStyle'],
    }
    Object.assign(window, {
      phoneBridge: bridge,
      CapacitorCustomPlatform: { name: platform },
      Capacitor: {
        PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
          name,
          methods: [
            ...methods.map((method) => ({ name: method, rtype: 'promise' })),
            { name: 'addListener', rtype: 'callback' },
            { name: 'removeListener', rtype: 'callback' },
          ],
        })),
        nativePromise: async (plugin: string, method: string, options: Record<string, unknown>) => {
          bridge.calls.push({ method: `${plugin}.${method}`, options })
          // Whose notices the phone shows outlives a new start of the app. Signing off needs a network.
          if (
            method === 'register' ||
            (method === 'unregister' && !sessionStorage.getItem('offline'))
          )
            sessionStorage.setItem('pushes', method)
          // A phone without a network has none after a restart of the app, either.
          if (method === 'getStatus') return { connected: !sessionStorage.getItem('offline') }
          return answers[`${plugin}.${method}`] ?? {}
        },
        nativeCallback: async (
          plugin: string,
          method: string,
          { eventName }: { eventName: string },
          callback: Callback,
        ) => {
          const key = `${plugin}.${eventName}`
          if (method === 'addListener')
            listeners.set(key, [...(listeners.get(key) ?? []), callback])
          // The phone keeps the tap until somebody listens.
          if (startedBy && eventName === 'pushNotificationActionPerformed') {
            sessionStorage.removeItem('startedBy')
            setTimeout(callback, 0, { notification: { data: JSON.parse(startedBy) } })
          }
          return key
        },
      },
    })
  }, platform)

  const raise = (plugin: string, event: string, data: unknown = {}) =>
    page.evaluate(
      ([plugin, event, data]) => {
        ;(window as unknown as { phoneBridge: Bridge }).phoneBridge.raise(plugin, event, data)
      },
      [plugin, event, data] as const,
    )

  /** The screen itself stays as large as it is. */
  const takeRoom = async (height: number) => {
    const { width, height: whole } = page.viewportSize()!
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setDeviceMetricsOverride', {
      width,
      height: whole - height,
      screenWidth: width,
      screenHeight: whole,
      deviceScaleFactor: 1,
      mobile: true,
    })
    await page.waitForFunction((room) => innerHeight === room, whole - height)
  }

  const phone: Phone = {
    pressBack: () => raise('App', 'backButton', { canGoBack: true }),
    openLink: (url) => raise('App', 'appUrlOpen', { url }),
    closeBrowser: () => raise('Browser', 'browserFinished'),
    tapPush: (data) =>
      raise('PushNotifications', 'pushNotificationActionPerformed', { notification: { data } }),
    async startByPush(data) {
      await page.evaluate((data) => sessionStorage.setItem('startedBy', data), JSON.stringify(data))
      await page.goto('/')
    },
    async network(connected) {
      await page.evaluate(
        (offline) => sessionStorage.setItem('offline', offline),
        connected ? '' : '1',
      )
      await raise('Network', 'networkStatusChange', { connected })
    },
    async keyboard(keyboardHeight, order = 'event first') {
      if (order === 'view first') await takeRoom(keyboardHeight)
      if (keyboardHeight > 0) await raise('Keyboard', 'keyboardWillShow', { keyboardHeight })
      else await raise('Keyboard', 'keyboardWillHide')
      if (order === 'event first') await takeRoom(keyboardHeight)
    },
    foreground: (isActive) => raise('App', 'appStateChange', { isActive }),
    receivesPushes: () => page.evaluate(() => sessionStorage.getItem('pushes') === 'register'),
    calls: (method) =>
      page.evaluate(
        (method) =>
          (window as unknown as { phoneBridge: Bridge }).phoneBridge.calls
            .filter((call) => call.method === method)
            .map((call) => call.options),
        method,
      ),
  }
  return phone
}

/** Nothing lies over the first or the last line of the field that has the focus. */
export const isFieldSeen = (page: Page) =>
  page.evaluate(() => {
    const field = document.activeElement!
    const { left, top, bottom } = field.getBoundingClientRect()
    const isFree = (y: number) => field.contains(document.elementFromPoint(left + 20, y))
    return isFree(top + 12) || isFree(bottom - 12)
  })
