import { onScopeDispose } from 'vue'

/** Answers false when the press is dealt with. */
export type BackButtonHandler = () => unknown

interface Entry {
  handler: BackButtonHandler
  priority: number
}

const entries: Entry[] = []

/**
 * Who wants the phone's back button. Handlers run one after the other, the lowest priority first and
 * equal ones in the order in which they came, until one answers false. What changes during a press
 * counts from the next one.
 */
export const backButtonQueue = {
  /** Returns what takes the handler out again. */
  add(handler: BackButtonHandler, priority = 0): () => void {
    const entry = { handler, priority }
    entries.push(entry)
    return () => {
      const place = entries.indexOf(entry)
      if (place >= 0) entries.splice(place, 1)
    }
  },
  async use(): Promise<void> {
    for (const { handler } of entries.toSorted((a, b) => a.priority - b.priority)) {
      // oxlint-disable-next-line no-await-in-loop -- whether the next one runs depends on this one
      if ((await handler()) === false) return
    }
  },
}

/** Holds the back button for as long as the component exists. */
export function useBackButton(handler: BackButtonHandler, priority = 0): void {
  onScopeDispose(backButtonQueue.add(handler, priority))
}
