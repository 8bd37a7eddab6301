import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'tests',
  access: false,
  menu: {
    order: 4,
    icon: 'checkbox-marked',
    i18n: 'menu.views.MenuSlide.itemTests',
    url: '/tests',
    activeRoutes: ['tests', 'full-test', 'test-result', 'test-pass', 'test-history'],
  },
  itemPages: { test: '/test/:id' },
})
