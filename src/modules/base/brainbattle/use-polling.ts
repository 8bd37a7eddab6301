import { onScopeDispose } from 'vue'
import { onAppState } from '@/core/phone/app'

const pause = 30_000

/**
 * Loads again and again while the component exists and `load` answers true. Out of sight it rests; whoever
 * comes back gets what is new at once.
 */
export function usePolling(load: () => Promise<boolean>) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isWanted = false

  async function run() {
    isWanted = (await load()) && isWanted
    wait()
  }
  function wait() {
    clearTimeout(timer)
    if (isWanted && !document.hidden) timer = setTimeout(run, pause)
  }
  function keepFresh() {
    isWanted = true
    wait()
  }

  const stopListening = onAppState((isActive) => {
    clearTimeout(timer)
    if (isActive && isWanted) void run()
  })
  onScopeDispose(() => {
    stopListening()
    clearTimeout(timer)
    isWanted = false
  })
  return keepFresh
}
