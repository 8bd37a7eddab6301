import { existsSync } from 'node:fs'
import { loadEnv } from 'vite'
import project from './package.json' with { type: 'json' }

/** What a phone has to know of the packed app. `npm run pack` names the settings of a build by MODE. */
const settings = loadEnv(process.env.MODE ?? 'production', import.meta.dirname, 'VITE_')
const white = '#ffffff'

export const appId = settings.VITE_APP_ID
export const appName = settings.VITE_APP_NAME
/** For the next packing, which brings a change of it into the project. */
export const urlScheme = settings.VITE_URL_SCHEME
export const webDir = 'dist'

/** Behind the page: while it starts and while the keyboard comes and goes. */
export const backgroundColor = white

/**
 * Android's notices need the customer's Firebase project. Without its file their plugin would end the
 * app at the first call, so it stays out.
 */
const hasNotices = existsSync(`${import.meta.dirname}/android/app/google-services.json`)
const isIncluded = (name) => hasNotices || name !== '@capacitor/push-notifications'
export const android = { includePlugins: Object.keys(project.dependencies).filter(isIncluded) }

export const plugins = {
  // The app takes it away once its first page is drawn.
  SplashScreen: { launchAutoHide: false, launchFadeOutDuration: 200, backgroundColor: white },
  // The web view becomes shorter for the keyboard. The app has light colours on dark phones, too.
  Keyboard: { resize: 'native', style: 'LIGHT', autoBackdropColor: 'auto' },
  // Dark signs on the white header.
  StatusBar: { style: 'LIGHT', backgroundColor: white },
  // `env(safe-area-inset-…)` alone tells the page where the phone's bars are.
  SystemBars: { style: 'LIGHT', insetsHandling: 'native', initialViewportFitValueHint: 'cover' },
  // Notices also show while the app is open.
  PushNotifications: { presentationOptions: ['badge', 'sound', 'alert', 'banner', 'list'] },
}
