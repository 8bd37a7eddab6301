/** The oldest web view counted on is from 2023: a time before it only tells that the phone's clock stood wrong. */
export const earliestTime = Date.UTC(2023, 0)

/** How long ago a moment was, in milliseconds. Once a clock was set back nobody knows: it counts as long ago. */
export const elapsedSince = (moment: number) => Math.abs(Date.now() - moment)

/** For what is thrown away after a time. What the phone dates impossibly may be from a moment ago. */
export const isOlderThan = (age: number, moment: number) =>
  moment > earliestTime && Date.now() - moment > age
