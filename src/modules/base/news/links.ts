import type { InterceptorRule } from '@/core/links/rules'

export const newsLinks: InterceptorRule[] = [
  {
    title: 'Все новости',
    example: '/news',
    regex: /^\/news$/,
    path: '/news',
  },
  {
    title: 'Все новости. N страница',
    example: '/news/page/2',
    regex: /^\/news\/page\/\d+$/,
    path: '/news',
  },
  {
    title: 'Категория новостей',
    example: '/news/category/91',
    regex: /^\/news\/category\/(\d+)$/,
    path: '/news/category/$1',
  },
  {
    title: 'Конкретная новость',
    example: '/news/zg0d7r4y0xreq49x',
    regex: /^\/news\/([0-9A-z]+)$/,
    path: '/news/$1',
  },
]
