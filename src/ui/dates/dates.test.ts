import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { language, languages, setPortalZone } from '@/core/texts'
import { dayjs } from '@/core/texts/dayjs'
import { loadLanguage } from '@/core/texts/texts'
import { choosePeriodDay, monthDays, type PeriodEdge } from './calendar'
import { periodText, readDate, readPeriod, type DateValue } from './date-text'
import { useDateChoice } from './use-date-choice'

const may = (day: number) => dayjs(new Date(2024, 4, day))

test.each([
  ['2024-04', 30, 0],
  ['2024-09', 30, 6],
  ['2024-02', 29, 3],
])('%s has %i days and begins after %i empty places', (month, days, blanks) => {
  const shown = monthDays(dayjs(`${month}-15`))
  expect([shown.days.length, shown.blanks]).toEqual([days, blanks])
})

test.each<[string, number[], PeriodEdge, number, (number | undefined)[], PeriodEdge]>([
  ['the first day is the start', [], 'start', 5, [5, undefined], 'end'],
  ['the second one the end', [5], 'end', 9, [5, 9], 'start'],
  ['one day is a period, too', [5], 'end', 5, [5, 5], 'start'],
  ['an end before the start is a new start', [5], 'end', 3, [3, undefined], 'end'],
  ['a start after the end removes the end', [5, 9], 'start', 12, [12, undefined], 'end'],
  ['a start before the end keeps it', [5, 9], 'start', 7, [7, 9], 'end'],
])('%s', (_, [start, end], edge, day, period, next) => {
  const before = { start: start ? may(start) : undefined, end: end ? may(end) : undefined }
  const after = choosePeriodDay(before, edge, may(day))
  expect([after.period.start?.date(), after.period.end?.date()]).toEqual(period)
  expect(after.next).toBe(next)
})

test.each([
  ['Asia/Vladivostok', '06:15'],
  ['America/New_York', '16:15'],
])('a chosen day first has the present time in the portal’s zone %s', (zone, time) => {
  vi.useFakeTimers({ now: Date.parse('2024-05-05T20:15:00Z') })
  setPortalZone(() => zone)
  const settings = { isRange: false, isTimeEnabled: true }
  const { chooseDay, draft } = useDateChoice(ref<DateValue>(), () => settings, vi.fn())
  chooseDay(may(9))
  expect(draft.value.start?.format('D HH:mm')).toBe(`9 ${time}`)
  setPortalZone(() => undefined)
  vi.useRealTimers()
})

test.each(languages)('a period is read back from its text in %s', async (code) => {
  await loadLanguage(code)
  language.value = code
  for (const period of [
    { start: may(3), end: may(20) },
    { start: may(3), end: undefined },
    { start: undefined, end: may(20) },
  ]) {
    const read = readPeriod(periodText(period))
    expect([read.start?.valueOf(), read.end?.valueOf()]).toEqual([
      period.start?.valueOf(),
      period.end?.valueOf(),
    ])
  }
  language.value = 'ru'
})

test.each([
  ['20.05.2024', undefined, '2024-05-20 00:00'],
  ['20.05.2024 14:30', undefined, '2024-05-20 14:30'],
  ['2024-05-20', undefined, '2024-05-20 00:00'],
  ['05.20.2024 14:30', 'MM.DD.YYYY HH:mm', '2024-05-20 14:30'],
  ['31.02.2024', undefined, undefined],
  ['завтра', undefined, undefined],
])('%s is read as a date', (text, format, date) => {
  expect(readDate(text, format)?.format('YYYY-MM-DD HH:mm')).toBe(date)
})
