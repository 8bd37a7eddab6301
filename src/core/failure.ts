/** An expected error, caused by the portal, the network, the phone or the user. Others are faults of our own. */
export class Failure extends Error {
  /** Names a write that had looked done: the user may be on another page. */
  about = ''
}

/** Isn't shown: the user knows already, or has gone on. */
export class SilentFailure extends Failure {}

const reported = new WeakSet<Error>()

/** Shows a fault of our own in the console, which also fails journeys. */
export function reportFault(error: unknown): void {
  if (!(error instanceof Error) || error instanceof Failure || reported.has(error)) return
  reported.add(error)
  reportError(error)
}
