import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'

const lesson = String.raw`^\/study(?:\/lessons)?\/dialogs?\/dialog\/([0-9A-z]+)`

export default defineAppModule({
  name: 'dialog',
  access: false,
  stores: { dialog: () => import('./store').then((module) => module.useDialogStore) },
  routes: [
    { path: '/dialogs', name: 'dialogs', redirect: '/dialogs/category/0' },
    {
      path: '/dialogs/category/:id([a-z0-9]+)',
      name: 'dialogs-category',
      component: () => import('./pages/DialogsPage.vue'),
      meta: { tab: 'id' },
    },
    {
      path: '/dialog/:id([a-z0-9]+)',
      name: 'full-dialog',
      component: () => import('./pages/FullDialogPage.vue'),
    },
    {
      path: '/dialog/:id([a-z0-9]+)/start',
      name: 'dialog-start',
      component: () => import('./pages/DialogStartPage.vue'),
    },
    {
      path: '/dialog/:id([a-z0-9]+)/active',
      name: 'dialog-active',
      meta: { forLinks: () => 'dialog-start' },
      component: () => import('./pages/DialogActivePage.vue'),
    },
    {
      path: '/dialog/:id([a-z0-9]+)/result',
      name: 'dialog-result',
      component: () => import('./pages/DialogResultPage.vue'),
    },
    {
      path: '/dialog/:id([a-z0-9]+)/history',
      name: 'dialog-history',
      component: () => import('./pages/DialogHistoryPage.vue'),
    },
  ],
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
  interceptor: [
    {
      title: 'Диалоги / Моё обучение',
      example: '/study/personal_study/dialog',
      regex: /^\/study\/personal_study\/dialog$/,
      path: '/dialogs',
    },
    {
      title: 'Конкретный диалог',
      example: '/study/lessons/dialog/dialog/36',
      regex: new RegExp(`${lesson}$`),
      path: '/dialog/$1',
    },
    {
      title: 'Конкретный диалог — начать',
      example: '/study/lessons/dialog/dialog/36/play',
      regex: new RegExp(String.raw`${lesson}\/play$`),
      path: '/dialog/$1/start',
    },
    {
      title: 'Конкретный диалог — история',
      example: '/study/lessons/dialog/dialog/36/result/52/history',
      regex: new RegExp(String.raw`${lesson}\/result\/[0-9A-z]+\/history$`),
      path: '/dialog/$1/history',
    },
  ],
  inapi: [{ event: 'dialog/published', action: opensPage('/dialog/:id') }],
  itemPages: { dialog: '/dialog/:id' },
})
