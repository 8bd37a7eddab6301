/** In milliseconds. */
export const hour = 3_600_000
export const day = 24 * hour

export const inDays = (days: number) => new Date(Date.now() + days * day)
export const daysAgo = (days: number) => inDays(-days)
export const hoursAgo = (hours: number) => new Date(Date.now() - hours * hour)

/**
 * A moment as some modules write it, without a word of the zone: "2024-03-05 14:30:00" on the clock of
 * the portal, three hours ahead of UTC.
 */
export function wallClock(date: Date): string {
  return new Date(date.getTime() + 3 * hour).toISOString().slice(0, 19).replace('T', ' ')
}

/** The day on the same clock: "2024-03-05". */
export const dayOf = (date = new Date()) => wallClock(date).slice(0, 10)
