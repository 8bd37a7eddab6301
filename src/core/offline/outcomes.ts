interface Outcome {
  settled: Promise<boolean>
  settle: (isTaken: boolean) => void
}
const waiting = new Map<string, Outcome>()

/** Whether the portal has taken a queued write, once it has answered; for whoever shows it already. */
export function outcomeOf(id: string): Promise<boolean> {
  let outcome = waiting.get(id)
  if (!outcome) {
    let settle: Outcome['settle'] = () => {}
    const settled = new Promise<boolean>((resolve) => (settle = resolve))
    waiting.set(id, (outcome = { settled, settle }))
  }
  return outcome.settled
}

export function tellOutcome(id: string, isTaken: boolean): void {
  waiting.get(id)?.settle(isTaken)
  waiting.delete(id)
}
