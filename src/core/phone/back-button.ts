import { onScopeDispose } from 'vue'

/** Answers false when the press is dealt with. */
type BackButtonHandler = () => unknown

interface Entry {
  handler: BackButtonHandler
  priority: number
}

const entries: Entry[] = []

/** Until here a press is for what lies over the page; after it come the page and its way back. */
export const overPage = -9999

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
  /** One press, for the handlers up to a priority. Tells whether it is dealt with. */
  async use(last = Infinity): Promise<boolean> {
    for (const { handler, priority } of [...entries].sort((a, b) => a.priority - b.priority)) {
      if (priority > last) break
      if ((await handler()) === false) return true
    }
    return false
  },
}

/** Holds the back button for as long as the component exists. */
export function useBackButton(handler: BackButtonHandler, priority = 0): void {
  onScopeDispose(backButtonQueue.add(handler, priority))
}
