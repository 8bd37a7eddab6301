import { onScopeDispose } from 'vue'

const pause = 30_000

/** Loads again and again, with a pause between, while the component exists and `load` answers true. */
export function useKeepFresh(load: () => Promise<boolean>) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isOver = false

  function keepFresh() {
    clearTimeout(timer)
    timer = setTimeout(async () => {
      if ((await load()) && !isOver) keepFresh()
    }, pause)
  }
  onScopeDispose(() => {
    isOver = true
    clearTimeout(timer)
  })
  return keepFresh
}
