import { defineStore } from 'pinia'
import { isRetryable } from '@/core/offline/offline-error'
import { checkSaved } from '@/core/offline/if-unanswered'
import { withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { voteAt } from '@/patterns/likes/vote-at'
import { emptyList, putPage, type Page, type SentPage } from '@/patterns/lists/paged'
import { events, statusOf, type EventRecord } from './event'

/** The options of the list's filter. */
export const types = [
  { isMine: false, title: 'events.store.items_all_events' },
  { isMine: true, title: 'events.store.items_my_events' },
]

export const useEventsStore = defineStore('events', {
  state: () => ({
    /** The list contains ids; the events are in the table `events`. */
    feed: emptyList<Id>(),
    activeTypeIndex: 0,
    /** The portal's time zone: "+03:00". */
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
      const { data } = await portalHttpClient.get<{ event: EventRecord; timezone?: string }>(
        portalPath`/api/v1/event/${id}`,
      )
      this.timezone = data.timezone ?? ''
      const event = withId(data.event, id)
      events.put({ ...event, isFullRecord: true })
      return event
    },

    setVote: voteAt('/api/v1/event'),

    async registerOnEvent({ id, direction }: { id: Id; direction: 'Up' | 'Down' }) {
      const isRegistered = (event: EventRecord) =>
        ['registration_created', 'registration_accepted'].includes(statusOf(event))
      const find = async () => {
        const event = await this.getEventById(id)
        return isRegistered(event) === (direction === 'Up') ? { event } : undefined
      }
      const path = `${portalPath`/api/v1/event/${id}`}/sign${direction}`
      const { data } = await portalHttpClient
        .post<{ event: EventRecord }>(path, undefined, {
          ifUnanswered: checkSaved(find, { record: 'event', isStep: true }),
        })
        .catch((error) => {
          // The event may be full meanwhile: update the number of places.
          if (!isRetryable(error)) void this.getEventById(id).catch(() => {})
          throw error
        })
      events.put(data.event)
      const { status, free } = data.event
      events.putNewest(id, { status, free })
    },

    /** The user's personal link to a meeting; undefined if the portal has none. */
    async getMeetingLink(id: Id): Promise<string | undefined> {
      const { data } = await portalHttpClient.get<{ url?: string }>(
        portalPath`/api/v1/livedigital/room/access-link/${id}`,
        { accepts: 400 },
      )
      return data.url
    },
  },
})
