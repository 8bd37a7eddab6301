import { sameId, type Id } from '@/core/store/entities'
import { formatDate, parseDate, t } from '@/core/texts'
import type { MaterialData } from './material'
import type { StudentStage } from './student'

/** A material of a stage for which the student chooses an event. */
export interface EventSlot {
  questId: Id
  stageId: Id
  /** The id of the stage's material, not of an event. */
  eventId: Id
}

export interface EventChoice extends EventSlot {
  subscribeEventId: Id
  /** The time zone in which the event was shown. */
  timezone: string
}

export interface AvailableEvent {
  id: Id
  title: string
  startDate: string
  serverTimezone?: string
  category?: { title?: string } | null
  responsible?: { firstName?: string; lastName?: string } | null
  /** The student has chosen this event. */
  selected?: boolean
}

export type ChosenEvent = MaterialData & { id: Id }

/** Puts the chosen event into the stage. The first link of the material then leads to it. */
export function chooseEvent(stage: StudentStage, eventId: Id, event: ChosenEvent): StudentStage {
  const childrens = stage.childrens.map((material) => {
    if (!sameId(material.id, eventId)) return material
    const links = material.data.links?.map((link, i) =>
      i === 0 ? { ...link, id: event.id } : link,
    )
    return { ...material, data: { ...event, date: event.startDate, links } }
  })
  return { ...stage, childrens }
}

const text = 'quests.views.ModalAvailableEventsList.date'

/** The start of an event in its own time zone. The list has a heading for each `day`, which names the zone. */
export function startOf({ startDate, serverTimezone }: AvailableEvent, timezone: string) {
  const zone = serverTimezone || timezone
  const start = parseDate(startDate, zone)
  const now = parseDate(undefined, zone)
  const daysAhead = [0, 1].find((days) => start.isSame(now.add(days, 'day'), 'day'))
  const prefix =
    daysAhead === undefined ? '' : t(`${text}_${daysAhead ? 'tomorrow' : 'today'}_prefix`)
  const weekday = formatDate(start, 'dddd')
  return {
    day: start.format('YYYY-MM-DD Z'),
    title: `${prefix}${formatDate(start, 'DD MMMM')} · ${weekday.charAt(0).toUpperCase()}${weekday.slice(1)}`,
    time: start.format('HH:mm'),
    zone: `UTC\u00A0${start.format('Z')}`,
  }
}
