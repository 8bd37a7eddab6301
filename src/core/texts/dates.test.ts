import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import en from '@/locales/en.json'
import {
  formatDate,
  formatDatePeriod,
  formatTimeRange,
  notInFuture,
  humanizationTime,
  humanizationTimeEvents,
  parseDate,
  parseDay,
  parseUtc,
  relativeTime,
  secondsOf,
  timeInZone,
} from './dates'
import { setPortalZone } from './clock'
import { language } from './language'
import { loadLanguage, setTexts } from './texts'

const at = (text: string) => new Date(text).getTime()

beforeEach(() => {
  vi.useFakeTimers({ now: at('2024-06-10T15:00:00') })
  setTexts('en', 'core', en)
  language.value = 'en'
})
afterEach(() => {
  vi.useRealTimers()
  language.value = 'ru'
})

test.each([
  ['2024-06-10T14:59:30', 'Just now'],
  ['2024-06-10T15:00:50', 'Just now'],
  ['2024-06-10T13:00:00', '2 hours ago'],
  ['2024-06-10T14:58:40', 'a minute ago'],
  ['2024-06-10T18:00:00', 'in 3 hours'],
  ['2024-06-10T03:30:00', '12 hours ago'],
  ['2024-06-10T01:00:00', 'Today at 01:00'],
  ['2024-06-09T20:00:00', 'Yesterday at 20:00'],
  ['2024-06-11T09:00:00', 'Tomorrow at 09:00'],
  ['2024-06-01T12:30:00', '1 June at 12:30'],
  ['2024-06-01T00:00:00', '1 June'],
  ['2023-12-31T18:00:00', '31 December 2023 at 18:00'],
])('%s shows as "%s"', (time, text) => {
  expect(humanizationTime(at(time)).text).toBe(text)
  expect(humanizationTime(String(at(time) / 1000)).text).toBe(text)
})

test.each([
  ['2024-06-10T18:00:00', 'Just now'],
  ['2024-06-12T09:00:00', 'Just now'],
  ['2024-06-10T13:00:00', '2 hours ago'],
])('a past event at %s shows as "%s"', (time, text) => {
  expect(humanizationTime(notInFuture(String(at(time) / 1000))).text).toBe(text)
})

test.each([
  ['ru', '2 часа назад', 'Вчера в 20:00'],
  ['ky', '2 саат мурун', 'Кечээ'],
  ['uz', '2 soat oldin', 'Kecha'],
] as const)('relative times in %s', (code, relative, yesterday) => {
  language.value = code
  expect(humanizationTime(at('2024-06-10T13:00:00')).text.toLowerCase()).toContain(relative)
  if (code === 'ru') {
    expect(humanizationTime(at('2024-06-09T20:00:00'))).toEqual({ text: yesterday, showZone: true })
  }
})

test.each([
  [
    'ky',
    'бир нече секунддан, бир мүнөттөн, 7 мүнөттөн, бир сааттан, 5 сааттан, бир күндөн, 3 күндөн, бир айдан, 4 айдан, бир жылдан, 2 жылдан',
    'кийин',
  ],
  [
    'uz',
    'bir necha soniyadan, bir daqiqadan, 7 daqiqadan, bir soatdan, 5 soatdan, bir kundan, 3 kundan, bir oydan, 4 oydan, bir yildan, 2 yildan',
    'keyin',
  ],
] as const)('future times have the right endings in %s', (code, units, after) => {
  language.value = code
  const [minute, hour, day] = [60, 3600, 86_400]
  const ahead = [20, minute, 7 * minute, hour, 5 * hour, day, 3 * day]
  const far = [31 * day, 122 * day, 366 * day, 731 * day]
  expect([...ahead, ...far].map((seconds) => relativeTime(Date.now() + seconds * 1000))).toEqual(
    units.split(', ').map((unit) => `${unit} ${after}`),
  )
})

test.each([
  ['ky', '1-июнь саат 12:30, 31-декабрь 2023'],
  ['uz', '1-iyun soat 12:30, 31-dekabr 2023'],
] as const)('a day is an ordinal in %s', async (code, text) => {
  await loadLanguage(code)
  language.value = code
  const days = [humanizationTime(at('2024-06-01T12:30:00')).text]
  days.push(formatDate(parseDate('2023-12-31'), 'LL'))
  expect(days.join(', ').replaceAll('\u2060', '')).toBe(text)
})

test.each([
  ['2024-06-20T20:00:00Z', 'Asia/Bishkek', '21 June at 02:00 (UTC +06:00)'],
  ['2024-01-11T09:00:00Z', 'Europe/Berlin', '11 January at 10:00 (UTC +01:00)'],
  ['2024-06-20T09:00:00Z', undefined, '20 June at 23:00 (UTC +14:00)'],
])('%s in the zone %s shows as "%s"', (time, zone, text) => {
  setPortalZone(() => 'Pacific/Kiritimati')
  expect(timeInZone(time, zone).replace('\u00A0', ' ')).toBe(text)
  expect(timeInZone(Date.now() + 7_200_000, zone)).toBe('in 2 hours')
  // The phone has the portal's zone.
  setPortalZone(() => parseDate(time).format('Z'))
  expect(timeInZone(time)).not.toContain('UTC')
  setPortalZone(() => undefined)
})

test('the time of a meeting says whether it has begun', () => {
  const yesterday = String(at('2024-06-09T09:00:00') / 1000)
  expect(humanizationTimeEvents(yesterday, true).text).toBe('Meeting has begun Yesterday at 09:00')
  expect(humanizationTimeEvents(at('2024-06-09T09:00:00'), true).showZone).toBe(false)
  expect(humanizationTimeEvents(yesterday).text).toBe('Yesterday at 09:00')
  const tomorrow = String(at('2024-06-11T09:00:00') / 1000)
  expect(humanizationTimeEvents(tomorrow, true).text).toBe('Tomorrow at 09:00')
})

test('dates, periods and daily windows', () => {
  expect(parseDate('1717977600', 'Asia/Bishkek').format('DD.MM HH:mm')).toBe('10.06 06:00')
  expect(parseDate('1717977600', 'Europe/Unheard').unix()).toBe(1_717_977_600)
  expect(formatDate(parseDate('2024-05-03'), 'LL')).toBe('3 May')
  expect(formatDate(parseDate('2023-05-03'), 'LL')).toBe('3 May 2023')
  expect([null, undefined, parseDate('soon')].map((none) => formatDate(none, 'LL'))).toEqual([
    '',
    '',
    '',
  ])
  expect(formatDatePeriod('2024-05-03', '2024-05-20')).toBe('3 — 20 May')
  expect(formatDatePeriod('2023-12-28', '2024-01-03')).toBe('28 December 2023 — 3 January')
  expect([formatTimeRange(3600, 7200), formatTimeRange(0, 3600)]).toEqual(['01:00-02:00', ''])
})

test('a missing time gives an empty text', () => {
  for (const none of [null, undefined, 0, '', 'soon']) {
    expect([humanizationTime(none).text, relativeTime(none), secondsOf(none)]).toEqual(['', '', 0])
    expect(humanizationTimeEvents(none, true).text).toBe('')
  }
  expect(formatDatePeriod(null, '2024-05-20')).toBe('20 May')
  for (const time of ['2024-06-10T00:00:00Z', 1_717_977_600.25, '1717977600.25'])
    expect(secondsOf(time)).toBe(secondsOf('1717977600'))
})

test('days and times without a zone are in the portal’s time zone', () => {
  for (const zone of ['Asia/Vladivostok', '+10:00', 'UTC+10', '10']) {
    setPortalZone(() => zone)
    const midnight = Date.parse('2024-03-01T00:00:00+10:00') / 1000
    const values = [midnight, String(midnight), '2024-03-01', '2024-03-01 00:00:00']
    expect(values.map((value) => parseDay(value).format('YYYY-MM-DD HH:mm'))).toEqual(
      values.map(() => '2024-03-01 00:00'),
    )
    expect(values.map((value) => parseDate(value).unix())).toEqual(values.map(() => midnight))
    expect(parseDate('2024-03-01T00:00:00+03:00').unix()).toBe(midnight + 7 * 3600)
  }
  // 14:00 UTC on the last day of February is midnight there.
  expect(parseUtc('2024-02-29 14:00:00').format('YYYY-MM-DD HH:mm')).toBe('2024-03-01 00:00')
  expect(humanizationTime('2024-03-01').text).toBe('1 March')
  setPortalZone(() => undefined)
})
