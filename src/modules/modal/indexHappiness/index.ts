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
      // Which of the two it names doesn't matter: the first open one comes first.
      action: async (data) =>
        'pollType' in data && (await import('./open-survey')).openFirstSurvey(),
    },
  ],
})
