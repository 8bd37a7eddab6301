/** The oldest web view supported is from 2023: an earlier time only tells that the phone's clock stood wrong. */
export const earliestTime = Date.UTC(2023, 0)

/** How long ago a moment was, in milliseconds. A moment in the future, from a wrong clock, counts as long ago. */
export const elapsedSince = (moment: number) => Math.abs(Date.now() - moment)

/** For what is deleted after a time. An impossible date may be from a moment ago. */
export const isOlderThan = (age: number, moment: number) =>
  moment > earliestTime && Date.now() - moment > age

/** Drafts and waiting writes are deleted after this time. */
export const keptFor = 90 * 24 * 60 * 60_000
