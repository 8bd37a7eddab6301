import { onScopeDispose } from 'vue'

/** Returns false if it has handled the press. */
type BackButtonHandler = () => unknown

interface Entry {
  handler: BackButtonHandler
  priority: number
}

const entries: Entry[] = []

/** The priority of windows. Handlers of the page have higher numbers. */
export const overPage = -9999

/** The priority of popovers, which have a handler only while they are open. */
export const overWindows = -10_000

/** Handlers of the phone's back button. They run by priority, lowest first, until one returns false. */
export const backButtonQueue = {
  /** Returns a function that removes the handler. */
  add(handler: BackButtonHandler, priority = 0): () => void {
    const entry = { handler, priority }
    entries.push(entry)
    return () => {
      const place = entries.indexOf(entry)
      if (place >= 0) entries.splice(place, 1)
    }
  },
  /** Whether a handler has this priority. */
  has: (priority: number) => entries.some((entry) => entry.priority === priority),
  /** Runs the handlers up to a priority. Returns whether one has handled the press. */
  async use(last = Infinity): Promise<boolean> {
    for (const { handler, priority } of [...entries].sort((a, b) => a.priority - b.priority)) {
      if (priority > last) break
      if ((await handler()) === false) return true
    }
    return false
  },
}

/** Adds a handler while the component is mounted. */
export function useBackButton(handler: BackButtonHandler, priority = 0): void {
  onScopeDispose(backButtonQueue.add(handler, priority))
}
