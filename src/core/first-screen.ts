import { whenIdle } from './idle'

let isShown: Promise<unknown> = Promise.resolve()

/** The app has started: whoever asks for the first screen waits until its page is drawn. */
export function expectFirstScreen(ready: Promise<unknown>): void {
  const drawn = () => new Promise<void>(whenIdle)
  isShown = ready.then(drawn, () => {})
}

/** What can wait until the first screen is there; later in a run it waits for nothing. */
export const firstScreen = (): Promise<unknown> => isShown
