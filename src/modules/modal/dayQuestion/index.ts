import { defineAppModule } from '@/core/modules/module'

const store = () => import('./store').then((module) => module.useDayQuestionStore)

export default defineAppModule({
  name: 'dayQuestion',
  access: false,
  stores: { dayQuestion: store },
  homeTiles: { dayquestion: () => import('./components/QvMiniWidgetDayQuestion.vue') },
  onHomeData: async ({ dayquestion }, requestedAt) =>
    (await store())().setHome(dayquestion, requestedAt),
})
