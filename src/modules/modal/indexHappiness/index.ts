import { defineAppModule } from '@/core/modules/module'
import { useModulesStore } from '@/core/modules/modules'

const store = () => import('./store').then((module) => module.useIndexHappinessStore)

export default defineAppModule({
  name: 'indexHappiness',
  access: false,
  stores: { indexHappiness: store },
  onHomeRefresh: async () =>
    useModulesStore().getModulesAccessByName('indexHappiness') && (await store())().getPolls(),
  homeBanner: () => import('./components/QvIndexHappinessBanner.vue'),
  inapi: [
    {
      event: 'indexHappiness/open',
      example: { pollType: 'external' },
      // Opens the first open poll, whichever type the push notification contains.
      action: async (data) =>
        'pollType' in data && (await import('./open-survey')).openFirstSurvey(),
    },
  ],
})
