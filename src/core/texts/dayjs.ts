import dayjs from 'dayjs'
import 'dayjs/locale/en'
import 'dayjs/locale/ky'
import 'dayjs/locale/ru'
import 'dayjs/locale/uz-latn'
import customParseFormat from 'dayjs/plugin/customParseFormat'
import duration from 'dayjs/plugin/duration'
import isToday from 'dayjs/plugin/isToday'
import isTomorrow from 'dayjs/plugin/isTomorrow'
import localizedFormat from 'dayjs/plugin/localizedFormat'
import relativeTime from 'dayjs/plugin/relativeTime'
import updateLocale from 'dayjs/plugin/updateLocale'
import utc from 'dayjs/plugin/utc'
import { watch } from 'vue'
import { language, type Language } from './language'
import { afterOrdinal } from './numbers'

dayjs.extend(customParseFormat)
dayjs.extend(duration)
dayjs.extend(isToday)
dayjs.extend(isTomorrow)
dayjs.extend(localizedFormat)
dayjs.extend(updateLocale)
dayjs.extend(utc)
dayjs.extend(relativeTime, {
  rounding: Math.round,
  thresholds: [
    { l: 's', r: 59, d: 'second' },
    { l: 'm', r: 1 },
    { l: 'mm', r: 59, d: 'minute' },
    { l: 'h', r: 1 },
    { l: 'hh', r: 12, d: 'hour' },
    { l: 'd', r: 1 },
    { l: 'dd', r: 29, d: 'day' },
    { l: 'M', r: 1 },
    { l: 'MM', r: 11, d: 'month' },
    { l: 'y', r: 1 },
    { l: 'yy', d: 'year' },
  ],
})

const dateLocales: Record<Language, string> = { ru: 'ru', en: 'en', ky: 'ky', uz: 'uz-latn' }

for (const [code, name] of Object.entries(dateLocales)) {
  const ll = `D${afterOrdinal(code)}MMMM`
  const formats = {
    ...dayjs.Ls[name]?.formats,
    LL: `${ll} YYYY`,
    ll,
    L: code === 'en' ? 'D MMM YYYY' : 'D.MM.YYYY',
  }
  dayjs.updateLocale(name, { formats })
}

// In Uzbek months are in lower case, and "in 2 hours" is "2 soatdan keyin".
const { months, monthsShort, relativeTime: uzbekTime } = dayjs.Ls['uz-latn']!
const lowerCase = (names: unknown) => [names].flat().map((name) => String(name).toLowerCase())
dayjs.updateLocale('uz-latn', {
  months: lowerCase(months),
  monthsShort: lowerCase(monthsShort),
  relativeTime: { ...uzbekTime, future: '%sdan keyin', s: 'bir necha soniya' },
})

// In Kyrgyz the ending depends on the word: "2 сааттан кийин".
const endings: Record<string, string> = { мүнөт: 'төн', саат: 'тан', күн: 'дөн' }
dayjs.updateLocale('ky', {
  relativeTime: {
    ...dayjs.Ls.ky!.relativeTime,
    future: (time: string) => `${time}${endings[time.split(' ').at(-1)!] ?? 'дан'} кийин`,
    s: 'бир нече секунд',
  },
})

watch(language, (code) => dayjs.locale(dateLocales[code]), { immediate: true, flush: 'sync' })

export { dayjs }
export type { Dayjs } from 'dayjs'
