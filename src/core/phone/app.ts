import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { Device, type DeviceInfo } from '@capacitor/device'
import { Keyboard } from '@capacitor/keyboard'
import { Network } from '@capacitor/network'
import { SplashScreen } from '@capacitor/splash-screen'
import { StatusBar, Style } from '@capacitor/status-bar'

export type { DeviceInfo }

/** Asked before any content shows: an element that bears the bridge's name would pass for a phone. */
const platform = Capacitor.getPlatform()

/** Packed as an app on a phone, not opened in a browser. */
export const isNative = () => platform !== 'web'
export const isAndroid = () => platform === 'android'
/** Whoever is on a page that fills the screen gets back without the app's help. */
export const hasBackButton = () => !isNative() || isAndroid()

const ignore = () => {}

export function onBackButton(press: () => unknown): void {
  if (isNative()) void App.addListener('backButton', press)
}

/** A link of the app's own scheme, or one of the portal's that the phone hands to the app. */
export function onAppLink(open: (url: string) => void): void {
  if (!isNative()) return
  void App.addListener('appUrlOpen', ({ url }) => {
    if (url) open(url)
  })
}

/** The app comes to the front or goes behind others. Returns what ends the listening. */
export function onAppState(change: (isActive: boolean) => void): () => void {
  if (!isNative()) {
    const turned = () => change(!document.hidden)
    document.addEventListener('visibilitychange', turned)
    return () => document.removeEventListener('visibilitychange', turned)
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

/** The number under which the store knows this version of the packed app; a browser has none. */
export async function appBuild(): Promise<string> {
  return isNative() ? (await App.getInfo()).build : ''
}

/** The two letters of the phone's language. */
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

/** Light signs over a dark header, dark ones over a light one. Returns what there was before. */
export function setStatusBar(isLight: boolean): boolean {
  const before = isBarLight
  isBarLight = isLight
  if (canChangeBar()) {
    StatusBar.setStyle({ style: isLight ? Style.Dark : Style.Light }).catch(ignore)
  }
  return before
}

/** A picture that fills the screen does without the phone's clock and signs. */
export function showStatusBar(isShown: boolean): void {
  if (canChangeBar()) void (isShown ? StatusBar.show() : StatusBar.hide()).catch(ignore)
}

function canChangeBar(): boolean {
  return Capacitor.isPluginAvailable('StatusBar') && !isAndroid()
}
