import { onScopeDispose } from 'vue'
import { onAppState } from '@/core/phone/app'

const pause = 30_000

/**
 * Polling: returns a function that starts it. Calls `load` every 30 seconds while it returns true. Pauses
 * in the background and loads at once when the app returns.
 */
export function usePolling(load: () => Promise<boolean>) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isActive = false

  async function run() {
    isActive = (await load()) && isActive
    scheduleNext()
  }
  function scheduleNext() {
    clearTimeout(timer)
    if (isActive && !document.hidden) timer = setTimeout(run, pause)
  }
  function start() {
    isActive = true
    scheduleNext()
  }

  const stopListening = onAppState((isAppActive) => {
    clearTimeout(timer)
    if (isAppActive && isActive) void run()
  })
  onScopeDispose(() => {
    stopListening()
    clearTimeout(timer)
    isActive = false
  })
  return start
}
