import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { Device, type DeviceInfo } from '@capacitor/device'
import { Keyboard } from '@capacitor/keyboard'
import { Network } from '@capacitor/network'
import { SplashScreen } from '@capacitor/splash-screen'
import { StatusBar, Style } from '@capacitor/status-bar'

export type { DeviceInfo }

/** Read before any content shows: an element with the id of the native bridge would be taken for it. */
const platform = Capacitor.getPlatform()

/** The app runs as an installed app, not in a browser. */
export const isNative = () => platform !== 'web'
export const isAndroid = () => platform === 'android'
/** Whether the user can leave a full-screen view without a button of the app. */
export const hasBackButton = () => !isNative() || isAndroid()

const ignore = () => {}

export function onBackButton(press: () => unknown): void {
  if (isNative()) void App.addListener('backButton', press)
}

/** The phone opens the app with a link: of the app's own scheme or of the portal. */
export function onAppLink(open: (url: string) => void): void {
  if (!isNative()) return
  void App.addListener('appUrlOpen', ({ url }) => {
    if (url) open(url)
  })
}

/** The app becomes visible or hidden. Returns a function that removes the listener. */
export function onAppState(change: (isActive: boolean) => void): () => void {
  if (!isNative()) {
    const listener = () => change(!document.hidden)
    document.addEventListener('visibilitychange', listener)
    return () => document.removeEventListener('visibilitychange', listener)
  }
  const listening = App.addListener('appStateChange', ({ isActive }) => change(isActive))
  return () => void listening.then((listener) => listener.remove())
}

export function minimizeApp(): void {
  App.minimizeApp().catch(ignore)
}

export function deviceInfo(): Promise<DeviceInfo> {
  return Device.getInfo()
}

/** The build number in the app store; empty in a browser. */
export async function appBuild(): Promise<string> {
  return isNative() ? (await App.getInfo()).build : ''
}

/** The two-letter code of the phone's language. */
export async function deviceLanguage(): Promise<string> {
  const { value } = await Device.getLanguageCode()
  return value.slice(0, 2).toLowerCase()
}

export async function isOnline(): Promise<boolean> {
  return isNative() ? (await Network.getStatus()).connected : navigator.onLine
}

export function onNetworkChange(change: (isOnline: boolean) => void): void {
  if (isNative()) {
    void Network.addListener('networkStatusChange', ({ connected }) => change(connected))
  } else {
    addEventListener('online', () => change(true))
    addEventListener('offline', () => change(false))
  }
}

export function onKeyboard(show: (height: number) => void, hide: () => void): void {
  if (!Capacitor.isPluginAvailable('Keyboard')) return
  void Keyboard.addListener('keyboardWillShow', ({ keyboardHeight }) => show(keyboardHeight))
  void Keyboard.addListener('keyboardWillHide', hide)
}

export function showKeyboard(): void {
  if (Capacitor.isPluginAvailable('Keyboard')) Keyboard.show().catch(ignore)
}

export function hideSplash(): void {
  if (isNative()) SplashScreen.hide().catch(ignore)
}

let isBarLight = false

/** Sets light or dark icons in the phone's status bar. Returns the former setting. */
export function setStatusBar(isLight: boolean): boolean {
  const before = isBarLight
  isBarLight = isLight
  if (canChangeBar()) {
    StatusBar.setStyle({ style: isLight ? Style.Dark : Style.Light }).catch(ignore)
  }
  return before
}

/** Hides the phone's status bar over a full-screen picture. */
export function showStatusBar(isShown: boolean): void {
  if (canChangeBar()) void (isShown ? StatusBar.show() : StatusBar.hide()).catch(ignore)
}

function canChangeBar(): boolean {
  return Capacitor.isPluginAvailable('StatusBar') && !isAndroid()
}
