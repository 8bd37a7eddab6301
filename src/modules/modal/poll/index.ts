import { defineAppModule } from '@/core/modules/module'

const store = () => import('./store').then((module) => module.usePollStore)

export default defineAppModule({
  name: 'poll',
  access: false,
  stores: { poll: store },
  homeTiles: { poll: () => import('./components/QvMiniWidgetPoll.vue') },
  onHomeData: async ({ poll }, requestedAt) => (await store())().setHome(poll, requestedAt),
})
