import { expect, type Page } from '@playwright/test'

/** Data of a push notification: a link, or an event with its values as JSON. */
interface Push {
  url?: string
  event?: string
  data?: string
}

/**
 * Replaces the bridge to the native phone. It raises the phone's events and records the app's calls.
 */
export interface Phone {
  pressBack(): Promise<void>
  openLink(url: string): Promise<void>
  /** The user closes the in-app browser. */
  closeBrowser(): Promise<void>
  tapPush(push: Push): Promise<void>
  /** A tap on a push notification starts the closed app. */
  startByPush(push: Push): Promise<void>
  network(isOnline: boolean): Promise<void>
  /** Phones make the web view shorter for the keyboard before or after they tell the app. */
  keyboard(height: number, order?: 'view first' | 'event first'): Promise<void>
  foreground(isActive: boolean): Promise<void>
  /** Arguments of the app's calls of a method, as "Browser.open". */
  calls(method: string): Promise<Record<string, unknown>[]>
  /** Whether the phone is registered for push notifications. */
  receivesPushes(): Promise<boolean>
}

/** Runs the app as in a browser, which loads its code over the network. */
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
          // The registration survives a restart of the app. Ending it needs a network.
          if (
            method === 'register' ||
            (method === 'unregister' && !sessionStorage.getItem('offline'))
          )
            sessionStorage.setItem('pushes', method)
          // The network status survives a restart of the app.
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
          // The phone delivers the tap once the app listens.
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

  /** Makes the web view shorter, not the screen. */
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
    async closeBrowser() {
      // The app opens it a moment after the tap.
      await expect.poll(() => phone.calls('Browser.open')).not.toHaveLength(0)
      await raise('Browser', 'browserFinished')
    },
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

/** Whether the first or last line of the focused field can be seen. */
export const isFieldSeen = (page: Page) =>
  page.evaluate(() => {
    const field = document.activeElement!
    const { left, top, bottom } = field.getBoundingClientRect()
    const isFree = (y: number) => field.contains(document.elementFromPoint(left + 20, y))
    return isFree(top + 12) || isFree(bottom - 12)
  })
