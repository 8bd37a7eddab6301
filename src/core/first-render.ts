import { whenIdle } from './idle'

let isDone = true
let holdsRequests = false
const waiting: (() => void)[] = []

/**
 * Call it at the start, before the stores are used: `afterFirstRender` then waits for `finishFirstRender`. With
 * `holdRequests` no request goes to the portal before, either.
 */
export function expectFirstRender(holdRequests: boolean): void {
  isDone = false
  holdsRequests = holdRequests
}

/** The first page is mounted: runs what waited for it, one task after another, so that taps come between. */
export async function finishFirstRender(): Promise<void> {
  await new Promise<void>(whenIdle)
  isDone = true
  for (const run of waiting.splice(0)) {
    run()
    // Timers are slow while the page is hidden.
    if (!document.hidden) await new Promise((next) => setTimeout(next))
  }
}

/** For work that the first page can do without; later it waits for nothing. */
export const afterFirstRender = (): Promise<void> =>
  isDone ? Promise.resolve() : new Promise((run) => waiting.push(run))

/** For the lower edge of the first page: one frame after the rest. A hidden page has no frames. */
export const afterFirstFrame = (): Promise<void> =>
  isDone
    ? Promise.resolve()
    : new Promise((run) => {
        requestAnimationFrame(() => setTimeout(run))
        whenIdle(run)
      })

export const isFirstRenderDone = (): boolean => isDone

export const areRequestsHeld = (): boolean => holdsRequests && !isDone
