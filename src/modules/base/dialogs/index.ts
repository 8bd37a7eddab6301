import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'dialog',
  access: false,
  menu: {
    order: 4,
    icon: 'dialog',
    i18n: 'menu.views.MenuSlide.itemDialogs',
    url: '/dialogs',
    activeRoutes: [
      'dialogs',
      'dialogs-category',
      'full-dialog',
      'dialog-start',
      'dialog-result',
      'dialog-history',
    ],
  },
  itemPages: { dialog: '/dialog/:id' },
})
