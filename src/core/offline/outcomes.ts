import { shallowReactive } from 'vue'

export interface Outcome {
  /** Why the portal has refused the write. */
  refusal?: unknown
  answer?: unknown
}
interface Waiting {
  outcome: Promise<Outcome>
  settle: (outcome: Outcome) => void
}
const waiting = new Map<string, Waiting>()

/** Resolves when the portal has accepted or refused a queued write. */
export function waitForOutcome(id: string): Promise<Outcome> {
  let entry = waiting.get(id)
  if (!entry) {
    let settle: Waiting['settle'] = () => {}
    const outcome = new Promise<Outcome>((resolve) => (settle = resolve))
    waiting.set(id, (entry = { outcome, settle }))
  }
  return entry.outcome
}

export function settleOutcome(id: string, outcome: Outcome = {}): void {
  waiting.get(id)?.settle(outcome)
  waiting.delete(id)
}

/** The durable writes whose screen waits for the first try, by id: it tells the user of a refusal. */
export const awaited = shallowReactive(new Map<string, { isAutosave: boolean }>())
