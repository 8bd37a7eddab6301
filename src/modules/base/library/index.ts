import { defineAppModule, type InApiHandler } from '@/core/modules/module'
import { openAndRefresh } from '@/core/router/page-params'
import { libraryRoutes } from './routes'

/** A file has no page: its folder is opened. */
const opensMaterial: InApiHandler['action'] = ({ id, type, directory }) => {
  if (!id) return
  if (type === 'page' || type === 'folder') openAndRefresh(`/library/${type}/${id}`)
  else if (type === 'file') {
    openAndRefresh(directory ? `/library/folder/${directory}` : '/library/category/0')
  }
}

export default defineAppModule({
  name: 'library',
  access: false,
  stores: { library: () => import('./store').then((module) => module.useLibraryStore) },
  routes: libraryRoutes,
  menu: {
    order: 1,
    icon: 'book',
    i18n: 'menu.views.MenuSlide.itemLibrary',
    url: '/library',
    activeRoutes: ['library', 'library-category'],
  },
  interceptor: [
    { title: 'Библиотека', example: '/library', regex: /^\/library$/, path: '/library' },
    {
      title: 'Категория в библиотеке',
      example: '/library/category/18',
      regex: /^\/library\/category\/([0-9]+)$/,
      path: '/library/category/$1',
    },
  ],
  inapi: [
    {
      event: 'library/published',
      example: { id: 31, type: 'page' },
      action: opensMaterial,
    },
    {
      event: 'library/changed',
      example: { id: 204, type: 'file', directory: 12 },
      action: opensMaterial,
    },
  ],
  itemPages: { 'lib/library_directory': '/library', 'lib/library_file': '/library/page/:id' },
  homeWidgets: { library: () => import('./components/QvLibraryWidget.vue') },
})
