import { localTable } from '@/core/store/local-table'

/** The oldest web view counted on is from 2023: a time before it only tells that the phone's clock stood wrong. */
export const earliestTime = Date.UTC(2023, 0)

/** How long ago a moment was, in milliseconds. Once a clock was set back nobody knows: it counts as long ago. */
export const elapsedSince = (moment: number) => Math.abs(Date.now() - moment)

/** For what is thrown away after a time. What the phone dates impossibly may be from a moment ago. */
export const isOlderThan = (age: number, moment: number, now = Date.now()) =>
  moment > earliestTime && now - moment > age

const day = 24 * 60 * 60_000
const opened = localTable<{ last: number; before: number }>('opened')

/**
 * When the app was opened on an earlier day; now, when it never was. A month without anybody is counted up to
 * then: a phone whose clock stands far ahead today throws away nothing.
 */
export function lastDay(): number {
  const now = Date.now()
  let { last, before } = opened.get('') ?? { last: now, before: now }
  if (last > now) last = before = now
  else if (now - last > day) [last, before] = [now, last]
  opened.put('', { last, before })
  return before
}
