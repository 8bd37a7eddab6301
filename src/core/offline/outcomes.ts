interface Outcome {
  settled: Promise<unknown>
  settle: (refusal: unknown) => void
}
const waiting = new Map<string, Outcome>()

/** Resolves when the portal has answered a queued write: with the refusal, or nothing when it was accepted. */
export function waitForRefusal(id: string): Promise<unknown> {
  let outcome = waiting.get(id)
  if (!outcome) {
    let settle: Outcome['settle'] = () => {}
    const settled = new Promise<unknown>((resolve) => (settle = resolve))
    waiting.set(id, (outcome = { settled, settle }))
  }
  return outcome.settled
}

export function settleOutcome(id: string, refusal?: unknown): void {
  waiting.get(id)?.settle(refusal)
  waiting.delete(id)
}
