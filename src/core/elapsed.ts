/** An earlier time comes from a wrong clock: the oldest supported web view is from 2023. */
export const earliestTime = Date.UTC(2023, 0)

/** How long ago a moment was, in milliseconds. A moment in the future, from a wrong clock, counts as long ago. */
export const elapsedSince = (moment: number) => Math.abs(Date.now() - moment)

/** Whether data is old enough to be deleted. With an impossible date it may be new, so it stays. */
export const isOlderThan = (age: number, moment: number) =>
  moment > earliestTime && Date.now() - moment > age

/** Drafts and waiting writes are deleted after this time. */
export const keptFor = 90 * 24 * 60 * 60_000
