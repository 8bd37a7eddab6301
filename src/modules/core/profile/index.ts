import { defineAppModule } from '@/core/modules/module'
import { profileLinks } from './links'
import { profilePushes } from './push'

export default defineAppModule({
  name: 'profile',
  access: true,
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
