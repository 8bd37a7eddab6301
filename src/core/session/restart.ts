import { isNative } from '@/core/phone/app'
import { openAddress } from '@/core/router/current'

let isReloading = false

/** The page is about to reload: leave events of the phone to the next start. */
export const isRestarting = () => isReloading

/**
 * Reloads the app, which ends all timers and requests of the last user. In a browser without a network the
 * reload would fail: only the page changes, and the reload follows with the network.
 */
export function restartAt(address: string): void {
  const restart = () => {
    isReloading = true
    location.replace(address)
  }
  if (isNative() || navigator.onLine) return restart()
  openAddress(address, { replace: true })
  addEventListener('online', restart, { once: true })
}

/** Whether something happens for the first time since the start of the app; reloads don’t count. */
export function isFirstTime(name: string): boolean {
  const isFirst = sessionStorage.getItem(name) === null
  sessionStorage.setItem(name, '1')
  return isFirst
}
