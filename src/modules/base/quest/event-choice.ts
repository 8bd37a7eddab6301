import { sameId, type Id } from '@/core/store/entities'
import { formatDate, parseDate, t, type TimeValue } from '@/core/texts'
import type { MaterialData } from './material'
import type { StudentStage } from './student'

/** The place of an event in a stage; `eventId` is the place's, not an event's. */
export interface EventSlot {
  questId: Id
  stageId: Id
  eventId: Id
}

export interface EventChoice extends EventSlot {
  subscribeEventId: Id
  /** In which the event was shown. */
  timezone: string
}

/** An event that a student may choose. */
export interface OfferedEvent {
  id: Id
  title: string
  startDate: string
  serverTimezone?: string
  category?: { title?: string } | null
  responsible?: { firstName?: string; lastName?: string } | null
  /** Chosen already. */
  selected?: boolean
}

export type ChosenEvent = MaterialData & { id: Id }

/** The stage with this event in that place; the place's own mark now leads to the event. */
export function chooseEvent(stage: StudentStage, eventId: Id, event: ChosenEvent): StudentStage {
  const childrens = stage.childrens.map((place) => {
    if (!sameId(place.id, eventId)) return place
    const links = place.data.links?.map((link, i) => (i === 0 ? { ...link, id: event.id } : link))
    return { ...place, data: { ...event, date: event.startDate, links } }
  })
  return { ...stage, childrens }
}

const text = 'quests.views.ModalAvailableEventsList.date'

/** When an event starts, as the list tells it: days group the events, in the event's own zone. */
export function startOf({ startDate, serverTimezone }: OfferedEvent, timezone: string) {
  const start = parseDate(startDate, serverTimezone || timezone)
  const now = parseDate(undefined, serverTimezone || timezone)
  const near = [0, 1].find((days) => start.isSame(now.add(days, 'day'), 'day'))
  const prefix = near === undefined ? '' : t(`${text}_${near ? 'tomorrow' : 'today'}_prefix`)
  const weekday = formatDate(start, 'dddd')
  return {
    day: start.format('YYYY-MM-DD'),
    title: `${prefix}${formatDate(start, 'DD MMMM')} · ${weekday.charAt(0).toUpperCase()}${weekday.slice(1)}`,
    time: start.format('HH:mm'),
  }
}

/** "+03:00": behind a time that is told by the clock. */
export function offsetOf(date: TimeValue, timezone?: string): string {
  return parseDate(date, timezone).format('Z')
}
