import { onScopeDispose } from 'vue'
import { onAppState } from '@/core/phone/app'

const first = 30_000
/** Reached after a quarter of an hour: a phone that was laid aside asks no more. */
const last = 400_000

/**
 * Loads again and again, ever more seldom, while the component exists and `load` answers true. Out of
 * sight it rests; whoever comes back gets what is new at once.
 */
export function useKeepFresh(load: () => Promise<boolean>) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let pause = first
  let isWanted = false

  async function run() {
    isWanted = (await load()) && isWanted
    pause *= 1.5
    wait()
  }
  function wait() {
    clearTimeout(timer)
    if (isWanted && pause < last && !document.hidden) timer = setTimeout(run, pause)
  }
  function keepFresh() {
    isWanted = true
    pause = first
    wait()
  }

  const stopListening = onAppState((isActive) => {
    clearTimeout(timer)
    if (!isActive || !isWanted) return
    pause = first
    void run()
  })
  onScopeDispose(() => {
    stopListening()
    clearTimeout(timer)
    isWanted = false
  })
  return keepFresh
}
