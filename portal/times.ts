/** In milliseconds. */
export const hour = 3_600_000
export const day = 24 * hour

export const inDays = (days: number) => new Date(Date.now() + days * day)
export const daysAgo = (days: number) => inDays(-days)
export const hoursAgo = (hours: number) => new Date(Date.now() - hours * hour)
