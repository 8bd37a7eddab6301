import { whenIdle } from './idle'

let isThere = true
let holdsCalls = false
let frame: Promise<void> = Promise.resolve()
const waiting: (() => void)[] = []

/**
 * The app has started: whoever asks for the first screen waits until its page is drawn. With `holdCalls`
 * the portal is asked for nothing before, either.
 */
export function expectFirstRender(ready: Promise<unknown>, holdCalls: boolean): void {
  holdsCalls = holdCalls
  const drawn = () => new Promise<void>(whenIdle)
  isThere = false
  frame = ready.then(nextFrame, () => {})
  void ready.then(drawn, () => {}).then(letFollow)
}

/** Behind the next frame. A page out of sight has none. */
const nextFrame = () =>
  new Promise<void>((go) => {
    requestAnimationFrame(() => setTimeout(go))
    whenIdle(go)
  })

/** One after another: the first tap or swipe doesn't wait for all of them. */
async function letFollow(): Promise<void> {
  isThere = true
  for (const go of waiting.splice(0)) {
    go()
    // A page out of sight has slow timers, and nobody who would notice.
    if (!document.hidden) await new Promise((next) => setTimeout(next))
  }
}

/** What the first screen shows at its lower edge, if at all: drawn as soon as the rest of it is seen. */
export const afterFirstFrame = (): Promise<void> => frame

/** What can wait until the first screen is there; later in a run it waits for nothing. */
export const afterFirstRender = (): Promise<void> =>
  isThere ? Promise.resolve() : new Promise((go) => waiting.push(go))

export const isFirstRenderDone = (): boolean => isThere

export const areRequestsHeld = (): boolean => holdsCalls && !isThere
