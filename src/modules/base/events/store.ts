import { defineStore } from 'pinia'
import { isRetryable } from '@/core/offline/offline-error'
import { checkSaved } from '@/core/offline/if-unanswered'
import { withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { voteAt } from '@/patterns/likes/vote-at'
import { emptyList, markStale, putPage, type Page, type SentPage } from '@/patterns/lists/paged'
import { events, statusOf, type EventRecord } from './event'

/** Whose events the feed shows. */
export const types = [
  { isMine: false, title: 'events.store.items_all_events' },
  { isMine: true, title: 'events.store.items_my_events' },
]

/** Events that were signed up for or off, in turn: an answer asked for before may not know of it. */
const registered: string[] = []

export const useEventsStore = defineStore('events', {
  state: () => ({
    /** Ids only: the events themselves are shared with their pages. */
    feed: emptyList<Id>(),
    activeTypeIndex: 0,
    /** "+03:00": in which the portal tells its times. */
    timezone: '',
  }),
  actions: {
    async getEvents(page: number): Promise<Page<Id>> {
      const { isMine } = types[this.activeTypeIndex]!
      const { data } = await portalHttpClient.get<SentPage<EventRecord> & { timezone?: string }>(
        '/api/v1/event',
        { params: { page, ...(isMine && { isNeedShowMyEvent: true }) } },
      )
      this.timezone = data.timezone ?? ''
      return putPage(events.put, data)
    },

    chooseType(index: number) {
      this.activeTypeIndex = index
      this.feed = emptyList()
    },

    async getEventById(id: Id): Promise<EventRecord> {
      const before = registered.length
      const { data } = await portalHttpClient.get<{ event: EventRecord; timezone?: string }>(
        portalPath`/api/v1/event/${id}`,
      )
      this.timezone = data.timezone ?? ''
      const event = withId(data.event, id)
      const { status, free, ...record } = event
      const isOlder = registered.slice(before).includes(String(record.id))
      events.put({ ...record, ...(!isOlder && { status, free }), isFullRecord: true })
      return event
    },

    setVote: voteAt('/api/v1/event'),

    async registerOnEvent({ id, direction }: { id: Id; direction: 'Up' | 'Down' }) {
      const isSignedUp = (event: EventRecord) =>
        ['registration_created', 'registration_accepted'].includes(statusOf(event))
      const find = async () => {
        const event = await this.getEventById(id)
        return isSignedUp(event) === (direction === 'Up') ? { event } : undefined
      }
      const path = `${portalPath`/api/v1/event/${id}`}/sign${direction}`
      const { data } = await portalHttpClient
        .post<{ event: EventRecord }>(path, undefined, {
          ifUnanswered: checkSaved(find, { record: 'event', isStep: true }),
        })
        .catch((error) => {
          // Somebody else may have taken the last place: the page tells how many there are now.
          if (!isRetryable(error)) void this.getEventById(id).catch(() => {})
          throw error
        })
      registered.push(String(id))
      markStale(this.feed)
      events.put(data.event)
    },

    /** The user's own link into a meeting; nothing when the portal has none to give. */
    async getMeetingLink(id: Id): Promise<string | undefined> {
      const { data } = await portalHttpClient.get<{ url?: string }>(
        portalPath`/api/v1/livedigital/room/access-link/${id}`,
        { accepts: 400 },
      )
      return data.url
    },
  },
})
