import { defineAppModule } from '@/core/modules/module'
import { profileLinks } from './links'
import { profilePushes } from './push'
import { profileRoutes } from './routes'

export default defineAppModule({
  name: 'profile',
  access: true,
  stores: {
    profile: () => import('./store').then((module) => module.useProfileStore),
    userPosts: () => import('./user-posts').then((module) => module.useUserPostsStore),
  },
  // Always open, as profiles and the support are linked everywhere.
  routes: profileRoutes.map((route) => ({ ...route, meta: { module: undefined } })),
  menu: {
    order: -999,
    icon: 'account',
    i18n: 'menu.views.MenuSlide.itemProfile',
    url: '/profile/me',
    activeRoutes: [
      'profile-me',
      'badges',
      'account',
      'about',
      'tech-support',
      'statistic',
      'statistic-category',
    ],
  },
  interceptor: profileLinks,
  inapi: profilePushes,
})
