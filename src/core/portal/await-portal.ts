import { elapsedSince } from '@/core/elapsed'
import { backoff } from '@/core/offline/backoff'
import { useNetworkStore } from '@/core/offline/network'
import { isPortalDown } from '@/core/offline/offline-error'
import { portalAddress } from './address'
import { portalHttpClient } from './http'
import { infoPath, type PortalInfo } from './info'
import { usePlatformStore } from './platform'

/** Between questions to a portal that doesn't answer. */
const questions = backoff({ first: 1000, longest: 30_000 })
/** Before failed loads are repeated: one may go on failing while the portal answers others. */
const repeats = backoff({ first: 1000, longest: 300_000 })
let isAwaited = false
let isSilent = false
let isInBackground = false
let failedPage = ''
let returnedAt = 0

/**
 * Call it after a request without an answer. The phone may report a network that doesn't work, as in a lift, and a
 * portal may be down or have moved: asks the host that the user chose until it answers. Then everything that has
 * failed is loaded again (`onReconnect`).
 */
export function awaitPortal(): void {
  isAwaited = true
  if (isSilent) return questions.again(askPortal)
  if (location.pathname !== failedPage) {
    failedPage = location.pathname
    repeats.stop()
    repeats.reset()
  }
  // What goes on failing would have failed again within a minute: this is another loss.
  if (elapsedSince(returnedAt) > 90_000) repeats.reset()
  repeats.again(askPortal)
}

/** Asks nothing while the app is in the background, and at once when the user returns. */
export function followAppState(isActive: boolean): void {
  isInBackground = !isActive
  if (isActive && isAwaited) void askPortal()
}

async function askPortal(): Promise<void> {
  if (isInBackground) return
  const platform = usePlatformStore()
  const { name, isPasswordVerificationRequired } = platform
  const network = useNetworkStore()
  // The phone reports when it is back.
  if (!name || network.isOffline) return stopAsking()
  const wasSilent = isSilent
  try {
    const { data } = await portalHttpClient.get<PortalInfo>(portalAddress(name) + infoPath)
    if (name === platform.name) platform.applyInfo({ ...data, isPasswordVerificationRequired })
  } catch (error) {
    isSilent = isPortalDown(error)
    if (isSilent) {
      // `awaitPortal` was called for this question, too.
      repeats.stop()
      return questions.again(askPortal)
    }
  }
  stopAsking()
  returnedAt = Date.now()
  // After silence uploads and queued writes go on, too.
  if (wasSilent) network.reconnect()
  else network.returns += 1
}

function stopAsking(): void {
  questions.reset()
  isAwaited = isSilent = false
}
