import { computed } from 'vue'
import { clock, portalZone } from './clock'
import { dayjs, type Dayjs } from './dayjs'
import { language } from './language'
import { afterOrdinal } from './numbers'
import { t } from './texts'

export type TimeValue = string | number | Date | null | undefined

/** "2026-03-05", with or without a time, and without a word of its zone. */
const wallTime = /^\d{4}-\d\d-\d\d(?:[ T]\d\d:\d\d(?::\d\d(?:\.\d+)?)?)?$/

/**
 * A point in time as the portal sends it: digits are seconds, unless there are too many of them, any
 * other text is a date; nothing is now. It is shown by the clocks of `zone`, else by the phone's.
 */
export function parseDate(value?: TimeValue, zone?: string | null): Dayjs {
  const moment = readMoment(value, zone)
  const offset = minutesFromUtc(zone, moment)
  return offset === undefined ? moment : moment.utcOffset(offset)
}

/** The day that the portal means: a deadline, the edge of a period. No phone moves it. */
export function parseDay(value?: TimeValue): Dayjs {
  return parseDate(value, portalZone())
}

/** A moment of a plan or quest, "2026-03-05 21:30:00" by the clocks of UTC, on the day of the portal. */
export function parseUtc(value: string): Dayjs {
  const moment = dayjs.utc(value)
  return portalZone() ? parseDay(moment.valueOf()) : moment
}

/** The portal's present day, as "2026-03-05": by it home and birthdays are loaded anew. */
export const today = computed(() => parseDay().format('YYYY-MM-DD'))

/** The same in Unix seconds, 0 without a time. */
export const secondsOf = (value: TimeValue): number => (value && parseDate(value).unix()) || 0

function readMoment(value: TimeValue, zone?: string | null): Dayjs {
  if (!value) void clock.value
  if (value && /^\d+$/.test(String(value))) {
    const count = Number(value)
    return count < 1e11 ? dayjs.unix(count) : dayjs(count)
  }
  if (typeof value !== 'string' || !wallTime.test(value)) return dayjs(value || undefined)
  const shown = dayjs.utc(value)
  const offset = minutesFromUtc(zone || portalZone(), shown)
  return offset === undefined ? dayjs(value) : dayjs(shown.valueOf() - offset * 60_000)
}

/** Zones are named by region and city, or by their distance: "+03:00", "UTC+3". */
function minutesFromUtc(zone: string | null | undefined, moment: Dayjs): number | undefined {
  const [, sign, hours, minutes = 0] =
    /^(?:UTC|GMT)? ?([+-]?)(\d\d?)(?::?(\d\d))?$/.exec(zone ?? '') ?? []
  if (hours) return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes))
  if (!zone?.includes('/')) return undefined
  try {
    return offsetOf(moment, zone)
  } catch {
    // An old phone doesn't know zones that were renamed since.
    return undefined
  }
}

/** What newer web views know; the rest of it isn't needed here. */
declare const Temporal:
  | {
      Instant: {
        fromEpochMilliseconds(time: number): {
          toZonedDateTimeISO(zone: string): { offsetNanoseconds: number }
        }
      }
    }
  | undefined

const clocks = new Map<string, Intl.DateTimeFormat>()

/** How far the clocks of a zone are from UTC at a moment, in minutes. */
function offsetOf(moment: Dayjs, zone: string): number {
  if (typeof Temporal !== 'undefined') {
    const instant = Temporal.Instant.fromEpochMilliseconds(moment.valueOf())
    return Math.round(instant.toZonedDateTimeISO(zone).offsetNanoseconds / 60e9)
  }
  let clock = clocks.get(zone)
  if (!clock) {
    // Making one takes a slow phone longer than all dates of a page.
    clock = new Intl.DateTimeFormat('en-US', {
      timeZone: zone,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
    })
    clocks.set(zone, clock)
  }
  const seconds = moment.startOf('second').valueOf()
  const [month, day, year, hour, minute, second] = clock
    .formatToParts(seconds)
    .flatMap(({ type, value }) => (type === 'literal' ? [] : Number(value)))
  const shown = Date.UTC(year!, month! - 1, day, hour, minute, second)
  return Math.round((shown - seconds) / 60_000)
}

/** The date in words; "LL" leaves out the year while it is the current one. No date has no words. */
export function formatDate(date: Dayjs | null | undefined, format: string): string {
  if (!dayjs.isDayjs(date) || !date.isValid()) return ''
  const thisYear = format === 'LL' && date.isSame(dayjs(), 'year')
  return inWords(date, thisYear ? 'll' : format)
}

/** Whatever shows the date follows the language with it. */
function inLanguage(date: Dayjs): Dayjs {
  void language.value
  void clock.value
  return date.locale(dayjs.locale())
}

function inWords(date: Dayjs, pattern: string): string {
  const month = `D${afterOrdinal(language.value)}MMMM`
  return inLanguage(date).format(pattern.replace('D MMMM', month))
}

/** Of what has happened: a phone whose clock is behind the portal's would have it still to come. */
export function happened(value: TimeValue): TimeValue {
  const now = parseDate()
  return value && parseDate(value).isAfter(now) ? now.valueOf() : value
}

/** A moment by its distance from now: "2 hours ago", "in 3 days". */
export function relativeTime(value: TimeValue): string {
  const moment = parseDate(value)
  return value && moment.isValid() ? inLanguage(moment).fromNow() : ''
}

/** Two days as one period: "3 — 20 мая", "28 апреля — 3 мая". */
export function formatDatePeriod(from: TimeValue, to: TimeValue): string {
  if (!from || !to) return from || to ? formatDate(parseDay(from || to), 'LL') : ''
  const [start, end] = [parseDay(from), parseDay(to)]
  const first = start.isSame(end, 'month') ? start.format('D') : formatDate(start, 'LL')
  return `${first} — ${formatDate(end, 'LL')}`
}

/** A daily window given in seconds from midnight: "09:00-18:00". */
export function formatTimeRange(from?: number, to?: number): string {
  if (!from || !to) return ''
  const clock = (seconds: number) => dayjs.duration(seconds, 'seconds').format('HH:mm')
  return `${clock(from)}-${clock(to)}`
}

interface HumanizedTime {
  text: string
  /** The text holds a clock time or a date, so a screen that names a zone puts its offset behind. */
  showZone: boolean
}

const halfDay = 12 * 60 * 60

/** How people tell a time: just now, 2 hours ago, yesterday at 20:00, 1 June at 12:30. */
export function humanizationTime(time?: TimeValue, zone?: string): HumanizedTime {
  void clock.value
  const point = parseDate(time, zone)
  // The portal writes no time as null, 0 or an empty text.
  if (!time || !point.isValid()) return { text: '', showZone: false }
  const ago = dayjs().diff(point, 'second')
  if (Math.abs(ago) < 60) return { text: t('helpers.humanizationTime.now'), showZone: false }
  if (Math.abs(ago) <= halfDay) {
    return { text: inLanguage(point).fromNow(), showZone: false }
  }
  // Midnight at the portal means the day.
  const day = parseDay(time)
  const text =
    !zone && isMidnight(day)
      ? calendarTime(day, parseDay())
      : calendarTime(point, parseDate(undefined, zone))
  return { text, showZone: true }
}

function calendarTime(point: Dayjs, now: Dayjs): string {
  const clock = ` ${t('helpers.humanizationTime.at')} HH:mm`
  const days: [string, number][] = [
    ['yesterday', -1],
    ['today', 0],
    ['tomorrow', 1],
  ]
  const near = days.find(([, offset]) => sameDay(point, now.add(offset, 'day')))
  const pattern = near
    ? t(`helpers.humanizationTime.${near[0]}`) + clock
    : 'D MMMM' + (point.year() === now.year() ? '' : ' YYYY') + (isMidnight(point) ? '' : clock)
  return inWords(point, pattern)
}

const isMidnight = (date: Dayjs) => date.format('HH:mm:ss') === '00:00:00'

function sameDay(a: Dayjs, b: Dayjs): boolean {
  return a.format('YYYYMMDD') === b.format('YYYYMMDD')
}

/** The same for meetings: a start that has passed is told as such. */
export function humanizationTimeEvents(
  time?: TimeValue,
  prefixIfStarted = false,
  zone?: string,
): HumanizedTime {
  const when = humanizationTime(time, zone)
  const isMoment = typeof time === 'number' || /^\d+$/.test(String(time))
  if (!prefixIfStarted || !time || !isMoment || parseDate(time).isAfter(dayjs())) return when
  return {
    text: `${t('helpers.humanizationTimeEvents.meeting_has_begun')} ${when.text}`,
    showZone: false,
  }
}
