const waiting = new Map<string, (isTaken: boolean) => void>()

/** Whether the portal has taken a queued write, once it has answered; for whoever shows it already. */
export const outcomeOf = (id: string): Promise<boolean> =>
  new Promise((settle) => waiting.set(id, settle))

export function tellOutcome(id: string, isTaken: boolean): void {
  waiting.get(id)?.(isTaken)
  waiting.delete(id)
}
