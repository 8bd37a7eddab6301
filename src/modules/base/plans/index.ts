import { defineAppModule } from '@/core/modules/module'
import { plansLinks, plansPushes } from './links'
import { plansRoutes } from './routes'

export default defineAppModule({
  name: 'plans',
  access: false,
  stores: {
    plansMain: () => import('./person/store').then((module) => module.usePlansMainStore),
    plansPlans: () => import('./plans/store').then((module) => module.usePlansPlansStore),
    plansGoals: () => import('./goals/store').then((module) => module.usePlansGoalsStore),
    plansSkills: () => import('./competencies/store').then((module) => module.usePlansSkillsStore),
  },
  routes: plansRoutes,
  menu: {
    order: 20,
    icon: 'target',
    i18n: 'plans.module.title',
    url: '/plans',
  },
  interceptor: plansLinks,
  inapi: plansPushes,
})
