import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'catalog',
  access: false,
  stores: { catalog: () => import('./store').then((module) => module.useCatalogStore) },
  routes: [
    {
      path: '/catalog',
      name: 'catalog-list',
      component: () => import('./pages/CatalogListPage.vue'),
    },
    {
      path: '/catalog/cart',
      name: 'catalog-cart',
      component: () => import('./pages/CatalogCartPage.vue'),
    },
    {
      path: '/catalog/:id([0-9]+)',
      name: 'catalog-item',
      component: () => import('./pages/CatalogItemPage.vue'),
    },
    {
      path: '/catalog/orders/:id([0-9]+)?',
      name: 'catalog-history',
      component: () => import('./pages/CatalogHistoryPage.vue'),
    },
  ],
  menu: {
    order: 20,
    icon: 'shopping',
    i18n: 'catalog.module.title',
    url: '/catalog',
    activeRoutes: ['catalog-list', 'catalog-cart', 'catalog-item', 'catalog-history'],
  },
  interceptor: [
    {
      title: 'Каталог призов — Заказ',
      example: '/prize_shop/history/15',
      regex: /^\/(prize_shop|catalog)\/history\/([0-9A-z]+)$/,
      path: '/catalog/orders/$2',
    },
    {
      title: 'Каталог призов — История',
      example: '/prize_shop/history',
      regex: /^\/(prize_shop|catalog)\/history$/,
      path: '/catalog/orders',
    },
    {
      title: 'Каталог призов — Категория',
      example: '/prize_shop/category/12',
      regex: /^\/(prize_shop|catalog)\/category\/([0-9A-z]+)/,
      route: { name: 'catalog-list', query: { category: 'regex.$2' } },
    },
    {
      title: 'Каталог призов',
      example: '/prize_shop',
      regex: /^\/(prize_shop|catalog)$/,
      path: '/catalog',
    },
    {
      title: 'Каталог призов',
      example: '/prize_shop/cart',
      regex: /^\/(prize_shop|catalog)\/(.+)/,
      path: '/catalog/$2',
    },
  ],
})
