import { computed } from 'vue'
import { clock, portalZone } from './clock'
import { dayjs, type Dayjs } from './dayjs'
import { language } from './language'
import { afterOrdinal } from './numbers'
import { t } from './texts'

export type TimeValue = string | number | Date | null | undefined

/** "2026-03-05", with or without a time, without a zone. */
const localTime = /^\d{4}-\d\d-\d\d(?:[ T]\d\d:\d\d(?::\d\d(?:\.\d+)?)?)?$/
/** Unix seconds, also with a fraction, or milliseconds. */
const unixTime = /^\d+(\.\d+)?$/

/**
 * Parses a time of the portal: a number is Unix seconds or milliseconds, another text a date, an empty value
 * means now. The result is in `zone`, by default in the phone's time zone.
 */
export function parseDate(value?: TimeValue, zone?: string | null): Dayjs {
  const moment = readMoment(value, zone)
  const offset = minutesFromUtc(zone, moment)
  return offset === undefined ? moment : moment.utcOffset(offset)
}

/** Parses a day, as a deadline, in the portal's time zone, so that it is the same on every phone. */
export function parseDay(value?: TimeValue): Dayjs {
  return parseDate(value, portalZone())
}

/** Parses a UTC time of plans and quests, "2026-03-05 21:30:00". The result is in the portal's time zone. */
export function parseUtc(value: string): Dayjs {
  const moment = dayjs.utc(value)
  return portalZone() ? parseDay(moment.valueOf()) : moment
}

/** The current day on the portal, as "2026-03-05". Reactive. */
export const today = computed(() => parseDay().format('YYYY-MM-DD'))

/** A time of the portal in Unix seconds; 0 if it is missing. */
export const secondsOf = (value: TimeValue): number => (value && parseDate(value).unix()) || 0

function readMoment(value: TimeValue, zone?: string | null): Dayjs {
  if (!value) void clock.value
  if (value && unixTime.test(String(value))) {
    const count = Number(value)
    return count < 1e11 ? dayjs.unix(count) : dayjs(count)
  }
  if (typeof value !== 'string' || !localTime.test(value)) return dayjs(value || undefined)
  const asUtc = dayjs.utc(value)
  const offset = minutesFromUtc(zone || portalZone(), asUtc)
  return offset === undefined ? dayjs(value) : dayjs(asUtc.valueOf() - offset * 60_000)
}

/** The offset of a zone: "Europe/Moscow", "+03:00" or "UTC+3". */
function minutesFromUtc(zone: string | null | undefined, moment: Dayjs): number | undefined {
  const [, sign, hours, minutes = 0] =
    /^(?:UTC|GMT)? ?([+-]?)(\d\d?)(?::?(\d\d))?$/.exec(zone ?? '') ?? []
  if (hours) return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes))
  if (!zone?.includes('/')) return undefined
  try {
    return offsetOf(moment, zone)
  } catch {
    // Old phones don't know new names of zones.
    return undefined
  }
}

/** In newer browsers only; these are the parts used here. */
declare const Temporal:
  | {
      Instant: {
        fromEpochMilliseconds(time: number): {
          toZonedDateTimeISO(zone: string): { offsetNanoseconds: number }
        }
      }
    }
  | undefined

const formats = new Map<string, Intl.DateTimeFormat>()

/**
 * The offset of a zone from UTC in minutes. The first `Intl.DateTimeFormat` takes a slow phone 0.2 s,
 * `Temporal` 1 ms.
 */
function offsetOf(moment: Dayjs, zone: string): number {
  if (typeof Temporal !== 'undefined') {
    const instant = Temporal.Instant.fromEpochMilliseconds(moment.valueOf())
    return Math.round(instant.toZonedDateTimeISO(zone).offsetNanoseconds / 60e9)
  }
  let format = formats.get(zone)
  if (!format) {
    format = new Intl.DateTimeFormat('en-US', {
      timeZone: zone,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
    })
    formats.set(zone, format)
  }
  const utc = moment.startOf('second').valueOf()
  const [month, day, year, hour, minute, second] = format
    .formatToParts(utc)
    .flatMap(({ type, value }) => (type === 'literal' ? [] : Number(value)))
  const local = Date.UTC(year!, month! - 1, day, hour, minute, second)
  return Math.round((local - utc) / 60_000)
}

/** Formats a date; "LL" leaves out the current year. An invalid date gives an empty text. */
export function formatDate(date: Dayjs | null | undefined, format: string): string {
  if (!dayjs.isDayjs(date) || !date.isValid()) return ''
  const thisYear = format === 'LL' && date.isSame(dayjs(), 'year')
  return inWords(date, thisYear ? 'll' : format)
}

/** Makes the caller's computed values and templates follow the language and the clock. */
function inLanguage(date: Dayjs): Dayjs {
  void language.value
  void clock.value
  return date.locale(dayjs.locale())
}

function inWords(date: Dayjs, pattern: string): string {
  const month = `D${afterOrdinal(language.value)}MMMM`
  return inLanguage(date).format(pattern.replace('D MMMM', month))
}

/** Limits the time of a past event to now: the phone's clock may be behind the portal's. */
export function notInFuture(value: TimeValue): TimeValue {
  const now = parseDate()
  return value && parseDate(value).isAfter(now) ? now.valueOf() : value
}

/** A relative time: "2 hours ago", "in 3 days". */
export function relativeTime(value: TimeValue): string {
  const moment = parseDate(value)
  return value && moment.isValid() ? inLanguage(moment).fromNow() : ''
}

/** A period: "3 — 20 мая", "28 апреля — 3 мая". */
export function formatDatePeriod(from: TimeValue, to: TimeValue): string {
  if (!from || !to) return from || to ? formatDate(parseDay(from || to), 'LL') : ''
  const [start, end] = [parseDay(from), parseDay(to)]
  const first = start.isSame(end, 'month') ? start.format('D') : formatDate(start, 'LL')
  return `${first} — ${formatDate(end, 'LL')}`
}

/** A daily period in seconds from midnight: "09:00-18:00". */
export function formatTimeRange(from?: number, to?: number): string {
  if (!from || !to) return ''
  const clock = (seconds: number) => dayjs.duration(seconds, 'seconds').format('HH:mm')
  return `${clock(from)}-${clock(to)}`
}

interface HumanizedTime {
  text: string
  /** The text is no relative time, so a component that shows a zone adds it. */
  showZone: boolean
}

/** The zone beside a time: " (UTC +03:00)". That of the portal, the default, only where the phone has another. */
export function zoneNote(time: TimeValue, zone?: string): string {
  const shown = parseDate(time, zone || portalZone())
  const isKnown = !zone && shown.utcOffset() === parseDate(time).utcOffset()
  return isKnown ? '' : ` (UTC\u00A0${shown.format('Z')})`
}

/** A readable time in its zone, by default the portal's: "Tomorrow at 12:30 (UTC +03:00)", but "in 2 hours". */
export function timeInZone(time: TimeValue, zone?: string): string {
  const { text, showZone } = humanizationTime(time, zone || portalZone())
  return showZone ? text + zoneNote(time, zone) : text
}

const halfDay = 12 * 60 * 60

/** A readable time: "just now", "2 hours ago", "yesterday at 20:00", "1 June at 12:30". */
export function humanizationTime(time?: TimeValue, zone?: string): HumanizedTime {
  void clock.value
  const point = parseDate(time, zone)
  // A missing time may come as null, 0 or an empty text.
  if (!time || !point.isValid()) return { text: '', showZone: false }
  const ago = dayjs().diff(point, 'second')
  if (Math.abs(ago) < 60) return { text: t('helpers.humanizationTime.now'), showZone: false }
  if (Math.abs(ago) <= halfDay) {
    return { text: inLanguage(point).fromNow(), showZone: false }
  }
  // Midnight in the portal's time zone means the whole day.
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

/** The same for the start of a meeting, with a prefix if it has begun. */
export function humanizationTimeEvents(
  time?: TimeValue,
  prefixIfStarted = false,
  zone?: string,
): HumanizedTime {
  const when = humanizationTime(time, zone)
  const isMoment = unixTime.test(String(time))
  if (!prefixIfStarted || !time || !isMoment || parseDate(time).isAfter(dayjs())) return when
  return {
    text: `${t('helpers.humanizationTimeEvents.meeting_has_begun')} ${when.text}`,
    showZone: false,
  }
}
