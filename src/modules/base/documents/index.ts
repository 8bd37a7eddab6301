import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'

export default defineAppModule({
  name: 'documents',
  access: false,
  stores: { documents: () => import('./store').then((module) => module.useDocumentsStore) },
  routes: [
    {
      path: '/documents',
      name: 'documents',
      component: () => import('./pages/DocumentsPage.vue'),
    },
    {
      path: '/document/:id([a-z0-9]+)',
      name: 'full-document',
      component: () => import('./pages/FullDocumentPage.vue'),
    },
  ],
  interceptor: [
    {
      title: 'Мои документы',
      example: '/profile/documents',
      regex: /^\/profile\/documents$/,
      path: '/documents',
    },
    {
      title: 'Конкретный документ',
      example: '/profile/documents/29',
      regex: /^\/profile\/documents\/([0-9A-z]+)$/,
      path: '/document/$1',
    },
  ],
  inapi: [
    {
      event: 'documents/sender',
      example: { userId: 2 },
      action: opensPage('/profile/user/:userId'),
    },
  ],
})
