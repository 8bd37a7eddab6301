import { entityTable, type Id } from '@/core/store/entities'
import { humanizationTimeEvents, zoneNote } from '@/core/texts'
import { emptyArticle, type Article } from '@/patterns/articles/article'
import { unreviewed, type Reviewed } from '@/patterns/materials/reviewed'
import type { ArticleAuthor } from '@/ui/articles/QvArticleAuthor.vue'

export interface EventMeeting {
  /** For "livedigital" the app requests a personal link. Other types have a `url`. */
  type?: string
  url?: string
  /** The user can join now. */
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
  /** Null without an online meeting. */
  meeting: EventMeeting | null
  /** Notices of the meeting service. */
  livedigitalSection: { buttonPreviewInfo?: string; dataUpdateInfo?: string }
  /** A text if the event is cancelled; otherwise empty. */
  canceled: string
  /** The status of the user's registration. */
  status: { status?: string }
  /** The number of free places; null if it isn't limited. */
  free: number | null
  responsible: Partial<ArticleAuthor>
  quests: { questId: Id; questTitle: string }[]
  /** Loaded by its own request: lists contain only some fields. */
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

const isInFuture = (seconds: string) => Number(seconds) > Math.floor(Date.now() / 1000)

/** 'none': the event needs no registration. */
const isParticipant = (event: Registration) =>
  ['registration_accepted', 'none'].includes(statusOf(event))

const changeableStatuses = ['registration_opened', 'registration_created', 'registration_accepted']

/** The user can register or cancel the registration. */
export function canRegister(event: Registration & Pick<EventRecord, 'canceled'>): boolean {
  return !event.canceled && changeableStatuses.includes(statusOf(event))
}

export function canJoin(event: Timed): boolean {
  return Boolean(event.meeting?.available) && isInFuture(event.finishDate) && isParticipant(event)
}

/** The user can join the meeting later. */
export function canJoinLater(event: Timed): boolean {
  const { meeting, finishDate } = event
  return meeting !== null && !meeting.available && isInFuture(finishDate) && isParticipant(event)
}

/** Whether a card shows the status of the registration. Often the button to join replaces it. */
export function showsStatus(event: Timed): boolean {
  const status = statusOf(event)
  if (status === 'registration_finished') return true
  const hasNoMeeting = !event.meeting || event.meeting.available === false
  return (
    (hasNoMeeting || status === 'registration_opened') &&
    (status !== 'registration_accepted' || isInFuture(event.startDate))
  )
}

/** "завтра в 12:30 (UTC +03:00)". `timezone` is the offset from the portal's last answer. */
export function startOf(
  { startDate, serverTimezone }: Pick<EventRecord, 'startDate' | 'serverTimezone'>,
  timezone: string,
): string {
  const zone = serverTimezone || timezone
  const { text } = humanizationTimeEvents(startDate, true, zone)
  return text.toLowerCase() + (timezone ? zoneNote(startDate, zone) : '')
}
