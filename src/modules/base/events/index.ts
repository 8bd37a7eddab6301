import { fillAddress } from '@/core/modules/item-pages'
import { defineAppModule, type InApiHandler } from '@/core/modules/module'
import { openAndRefresh } from '@/core/router/page-params'
import { eventsRoutes } from './routes'

/** Opens the event of the push notification, or the list if there is no id. */
const opensEvent: InApiHandler['action'] = (data) =>
  openAndRefresh(fillAddress('/event/:id', data) ?? '/events')

export default defineAppModule({
  name: 'events',
  access: false,
  stores: { events: () => import('./store').then((module) => module.useEventsStore) },
  routes: eventsRoutes,
  menu: {
    order: 9,
    icon: 'calendar-text',
    i18n: 'menu.views.MenuSlide.itemEvents',
    url: '/events',
    activeRoutes: ['events', 'full-event'],
  },
  interceptor: [
    { title: 'Мероприятия', example: '/events', regex: /^\/events$/, path: '/events' },
    {
      title: 'Мероприятие 4777',
      example: '/events/4777',
      regex: /^\/events\/([0-9]+)$/,
      path: '/event/$1',
    },
  ],
  inapi: [
    { event: 'event/meeting.remind', action: opensEvent },
    { event: 'quiz/event_pre_reminder_notification', action: opensEvent },
    { event: 'quiz/event_reminder_notification', action: opensEvent },
  ],
  itemPages: { event: '/event/:id' },
  sharedComponents: {
    // Quests contain events even if this module is closed.
    'quest-meeting-button': {
      load: () => import('./components/QvEventZoomButton.vue'),
      evenIfClosed: true,
    },
  },
})
