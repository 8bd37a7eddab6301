import { computed, ref, shallowRef, type Ref } from 'vue'
import type { Dayjs } from '@/core/texts/dayjs'
import { choosePeriodDay, isAllowed, portalNow, type Period, type PeriodEdge } from './calendar'
import { isPair, periodText, readDate, readPeriod, shownFormat, type DateValue } from './date-text'

export interface DateChange {
  /** For a period start and end, each of which may be missing. */
  date: Date | undefined | [start: Date | undefined, end: Date | undefined]
  /** In `returnFormat`, by default as shown in the field. Missing when the field was cleared. */
  text?: string
  start?: string
  end?: string
}

interface Settings {
  isRange: boolean
  isTimeEnabled: boolean
  returnFormat?: string
  min?: DateValue
  max?: DateValue
}

/** The value of a date field and the choice in its open calendar. */
export function useDateChoice(
  value: Ref<DateValue | readonly DateValue[]>,
  settings: () => Settings,
  changed: (change: DateChange) => void,
) {
  const bounds = computed(() => ({ min: readDate(settings().min), max: readDate(settings().max) }))

  function write(day?: Dayjs) {
    const { returnFormat, isTimeEnabled } = settings()
    return day?.format(returnFormat ?? shownFormat(isTimeEnabled))
  }

  const chosen = computed<Period>(() => {
    const { isRange, returnFormat } = settings()
    const current = value.value
    if (isRange) return readPeriod(current, returnFormat)
    return { start: isPair(current) ? undefined : readDate(current, returnFormat) }
  })
  const text = computed(
    () => (settings().isRange ? periodText(chosen.value) : write(chosen.value.start)) ?? '',
  )

  const draft = shallowRef<Period>({})
  const edge = ref<PeriodEdge>('start')
  function begin() {
    draft.value = chosen.value
    edge.value = 'start'
  }

  function chooseDay(day: Dayjs) {
    if (settings().isRange) {
      const { period, next } = choosePeriodDay(draft.value, edge.value, day)
      draft.value = period
      edge.value = next
    } else {
      const clock = settings().isTimeEnabled ? (draft.value.start ?? portalNow()) : day
      draft.value = { start: day.hour(clock.hour()).minute(clock.minute()) }
    }
  }

  function applyPeriod({ start, end }: Period) {
    const first = start?.toDate()
    if (settings().isRange) {
      const date: [Date | undefined, Date | undefined] = [first, end?.toDate()]
      const shown = periodText({ start, end }) || undefined
      changed({ date, text: shown, start: write(start), end: write(end) })
      value.value = shown && date
    } else {
      changed({ date: first, text: write(start) })
      value.value = first
    }
  }

  /** Takes over a typed date if it is valid and allowed. */
  function takeText(typed: string) {
    const withZeros = typed.replaceAll(/\b\d\b/g, '0$&')
    const start = readDate(withZeros, settings().returnFormat)
    if (typed.trim() && !(start && isAllowed(start, bounds.value))) return
    draft.value = { start }
    applyPeriod(draft.value)
  }

  return { bounds, text, draft, edge, begin, chooseDay, applyPeriod, takeText }
}
