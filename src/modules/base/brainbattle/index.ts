import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'brainbattle',
  access: false,
  menu: {
    order: 11,
    icon: 'google-controller',
    i18n: 'menu.views.MenuSlide.itemBrainbattle',
    url: '/brainbattle',
    activeRoutes: ['brainbattle'],
  },
})
