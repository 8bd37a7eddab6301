import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { feedback360Interceptors } from './links'
import { feedback360Routes } from './routes'

const stores = () => import('./store')

export default defineAppModule({
  name: 'feedback360',
  access: false,
  stores: {
    feedback360Evaluating: async () => (await stores()).useFeedback360EvaluatingStore,
    feedback360Assessment: async () => (await stores()).useFeedback360AssessmentStore,
    feedback360Main: async () => (await stores()).useFeedback360MainStore,
    feedback360Rate: async () => (await import('./rate-store')).useFeedback360RateStore,
    feedback360Manage: async () => (await stores()).useFeedback360ManageStore,
    feedback360Team: async () => (await stores()).useFeedback360TeamStore,
    feedback360Evaluators: async () => (await stores()).useFeedback360EvaluatorsStore,
  },
  routes: feedback360Routes,
  menu: {
    order: 10,
    icon: 'thumb-up',
    i18n: 'feedback360.module.title',
    url: '/feedback360',
  },
  interceptor: feedback360Interceptors,
  inapi: [
    { event: 'assessment.survey.assign_self', action: opensPage('/feedback360/assessment') },
    {
      event: 'assessment.user.where.one.day.left.deadline.self',
      action: opensPage('/feedback360/assessment'),
    },
    { event: 'assessment.survey.assign', action: opensPage('/feedback360/evaluating') },
    {
      event: 'assessment.user.where.one.day.left.deadline',
      action: opensPage('/feedback360/evaluating'),
    },
  ],
})
