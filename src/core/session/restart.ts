import { isNative } from '@/core/phone/app'
import { openAddress } from '@/core/router/current'

let isUnderWay = false

/** The page is about to reload: what the phone tells now is left to the next start. */
export const isRestarting = () => isUnderWay

/**
 * Reloads the app, which ends all timers and calls of the last person. A browser without a network couldn't
 * load it: there only the page changes, and the reload waits for the network.
 */
export function restartAt(address: string): void {
  const restart = () => {
    isUnderWay = true
    location.replace(address)
  }
  if (isNative() || navigator.onLine) return restart()
  openAddress(address, { replace: true })
  addEventListener('online', restart, { once: true })
}
