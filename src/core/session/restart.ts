import { isNative } from '@/core/phone/app'
import { openAddress } from '@/core/router/current'

let isUnderWay = false

/** What the phone tells now would reach nobody: the next start hears of it. */
export const isRestarting = () => isUnderWay

/**
 * The app begins anew: timers, promises and calls of the person before go on for nobody. In a browser
 * without a network it couldn't load itself, so there it waits for that with the page alone.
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
