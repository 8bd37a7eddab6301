/** In milliseconds. */
export const hour = 3_600_000
export const day = 24 * hour

export const inDays = (days: number) => new Date(Date.now() + days * day)
export const daysAgo = (days: number) => inDays(-days)
export const hoursAgo = (hours: number) => new Date(Date.now() - hours * hour)

/**
 * Some modules write times without a time zone, as "2024-03-05 14:30:00". They mean the portal's zone,
 * UTC+3.
 */
export function wallClock(date: Date): string {
  return new Date(date.getTime() + 3 * hour).toISOString().slice(0, 19).replace('T', ' ')
}

/** The day in the portal's zone, as "2024-03-05". */
export const dayOf = (date = new Date()) => wallClock(date).slice(0, 10)
