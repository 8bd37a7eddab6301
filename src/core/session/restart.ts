import { isNative } from '@/core/phone/app'
import { openAddress } from '@/core/router/current'

/**
 * The app begins anew: timers, promises and calls of the person before go on for nobody. In a browser
 * without a network it couldn't load itself, so there it waits for that with the page alone.
 */
export function restartAt(address: string): void {
  const restart = () => location.replace(address)
  if (isNative() || navigator.onLine) return restart()
  openAddress(address, { replace: true })
  addEventListener('online', restart, { once: true })
}
