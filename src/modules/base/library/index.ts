import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'library',
  access: false,
  menu: {
    order: 1,
    icon: 'book',
    i18n: 'menu.views.MenuSlide.itemLibrary',
    url: '/library',
    activeRoutes: ['library', 'library-category'],
  },
  itemPages: { 'lib/library_directory': '/library', 'lib/library_file': '/library/page/:id' },
})
