/**
 * What the code reckons with: a portal, a network, a phone or a person has it otherwise. Any other error is a
 * fault of our own.
 */
export class Failure extends Error {}

/** People hear nothing of it: they know already, or nobody waits for it any more. */
export class SilentFailure extends Failure {}

const reported = new WeakSet<Error>()

/** Whatever people are told, a fault of our own shows in the console, and fails journeys. */
export function reportFault(error: unknown): void {
  if (!(error instanceof Error) || error instanceof Failure || reported.has(error)) return
  reported.add(error)
  reportError(error)
}
