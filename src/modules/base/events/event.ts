import { entityTable, type Id } from '@/core/store/entities'
import { humanizationTimeEvents } from '@/core/texts'
import { emptyArticle, type Article } from '@/patterns/articles/article'
import { unreviewed, type Reviewed } from '@/patterns/materials/reviewed'
import type { ArticleAuthor } from '@/ui/articles/QvArticleAuthor.vue'

export interface EventMeeting {
  /** "livedigital": the portal is asked for a personal link; any other has its `url`. */
  type?: string
  url?: string
  /** Whether one may join. */
  available?: boolean
}

export interface EventRecord extends Article, Reviewed {
  summary: string
  /** Unix seconds. */
  startDate: string
  finishDate: string
  serverTimezone: string
  city: string | null
  address: string | null
  place: string | null
  /** Null: there is no meeting online. */
  meeting: EventMeeting | null
  /** What the meeting service has to say. */
  livedigitalSection: { buttonPreviewInfo?: string; dataUpdateInfo?: string }
  /** Says so, once the event is cancelled. */
  canceled: string
  /** Of the user's registration. */
  status: { status?: string }
  /** Places; null: nobody counts them. */
  free: number | null
  responsible: Partial<ArticleAuthor>
  quests: { questId: Id; questTitle: string }[]
  /** Read from the event's own call; lists tell less. */
  isFullRecord: boolean
}

export const events = entityTable<EventRecord>('events', () => ({
  ...emptyArticle(),
  ...unreviewed(),
  summary: '',
  startDate: '',
  finishDate: '',
  serverTimezone: '',
  city: null,
  address: null,
  place: null,
  meeting: null,
  livedigitalSection: {},
  canceled: '',
  status: {},
  free: null,
  responsible: {},
  quests: [],
  isFullRecord: false,
}))

type Registration = Pick<EventRecord, 'status'>
type Timed = Registration & Pick<EventRecord, 'startDate' | 'finishDate' | 'meeting'>

export const statusOf = ({ status }: Registration) => status?.status || 'none'

const isAhead = (moment: string) => Number(moment) > Math.floor(Date.now() / 1000)

/** Those who come: whoever is registered, and everybody where nobody has to be. */
const takesPart = (event: Registration) =>
  ['registration_accepted', 'none'].includes(statusOf(event))

const changeable = ['registration_opened', 'registration_created', 'registration_accepted']

/** Whether the user may sign up or off. */
export function canRegister(event: Registration & Pick<EventRecord, 'canceled'>): boolean {
  return !event.canceled && changeable.includes(statusOf(event))
}

/** The way into the meeting is open. */
export function canJoin(event: Timed): boolean {
  return Boolean(event.meeting?.available) && isAhead(event.finishDate) && takesPart(event)
}

/** It will open later. */
export function willOpen(event: Timed): boolean {
  const { meeting, finishDate } = event
  return meeting !== null && !meeting.available && isAhead(finishDate) && takesPart(event)
}

/** Whether a card tells the registration, or leaves the place to the way into the meeting. */
export function showsStatus(event: Timed): boolean {
  const status = statusOf(event)
  if (status === 'registration_finished') return true
  const hasNoMeeting = !event.meeting || event.meeting.available === false
  return (
    (hasNoMeeting || status === 'registration_opened') &&
    (status !== 'registration_accepted' || isAhead(event.startDate))
  )
}

/** "завтра в 12:30 (UTC +03:00)"; `timezone` is what the portal told with its last answer. */
export function startOf(
  { startDate, serverTimezone }: Pick<EventRecord, 'startDate' | 'serverTimezone'>,
  timezone: string,
): string {
  const { text } = humanizationTimeEvents(startDate, true, serverTimezone || timezone)
  return text.toLowerCase() + (timezone ? ` (UTC\u00A0${timezone})` : '')
}
