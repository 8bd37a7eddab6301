import { existsSync } from 'node:fs'
import { loadEnv } from 'vite'
import project from './package.json' with { type: 'json' }

/** Settings of the native app. `npm run pack` names the customer's settings by MODE. */
const settings = loadEnv(process.env.MODE ?? 'production', import.meta.dirname, 'VITE_')
const white = '#ffffff'

export const appId = settings.VITE_APP_ID
export const appName = settings.VITE_APP_NAME
/** `npm run pack` compares it with the next run's. */
export const urlScheme = settings.VITE_URL_SCHEME
export const webDir = 'dist'

/** Seen while the app starts and while the keyboard opens or closes. */
export const backgroundColor = white

/**
 * Push notifications on Android need the customer's Firebase project. Without its file their plugin crashes
 * the app at the first call, so it is left out.
 */
const hasNotices = existsSync(`${import.meta.dirname}/android/app/google-services.json`)
const isIncluded = (name) => hasNotices || name !== '@capacitor/push-notifications'
export const android = { includePlugins: Object.keys(project.dependencies).filter(isIncluded) }

export const plugins = {
  // The app hides it once its first page is drawn.
  SplashScreen: { launchAutoHide: false, launchFadeOutDuration: 200, backgroundColor: white },
  // The keyboard makes the web view shorter. Light, as the app has no dark colours.
  Keyboard: { resize: 'native', style: 'LIGHT', autoBackdropColor: 'auto' },
  // Dark icons on the white header.
  StatusBar: { style: 'LIGHT', backgroundColor: white },
  // Only `env(safe-area-inset-…)` tells the page the size of the phone's bars.
  SystemBars: { style: 'LIGHT', insetsHandling: 'native', initialViewportFitValueHint: 'cover' },
  // Also while the app is open.
  PushNotifications: { presentationOptions: ['badge', 'sound', 'alert', 'banner', 'list'] },
}
