import { whenIdle } from '@/core/idle'
import { defineAppModule } from '@/core/modules/module'
import { writeEntry } from '@/core/store/local-table'
import { messengerRoutes } from './routes'

const status = () => import('./status').then((module) => module.useMessengerStatus)

export default defineAppModule({
  name: 'messenger',
  access: true,
  stores: { messenger: () => import('./store').then((module) => module.useMessengerStore) },
  routes: messengerRoutes,
  interceptor: [
    {
      title: 'Коннект',
      example: '/messenger/open?chatId=12',
      regex: /^\/messenger\/(.+)/,
      path: '/messenger/$1',
      saveQuery: true,
    },
  ],
  sharedComponents: {
    'messenger-button': {
      load: () => import('./components/QvMessengerButton.vue'),
      evenIfClosed: true,
    },
    'messenger-window': {
      load: () => import('./components/MessengerOpener.vue'),
      evenIfClosed: true,
    },
  },
  // The page is drawn first.
  rootWindow: () =>
    new Promise<void>(whenIdle).then(() => import('./components/MessengerRoot.vue')),
  onFirstBootOnline: async () => (await status())().getGlobalData({ firstBoot: true }),
  onHomeRefresh: async () => (await status())().getGlobalData(),
  onSessionEnd() {
    // The next user has to accept the rules, too.
    for (const flag of ['messengerAgreement', 'messengerAvailability'])
      writeEntry(flag, () => 'false')
  },
})
