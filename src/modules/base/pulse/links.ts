import type { InterceptorRule } from '@/core/links/rules'

export const pulseLinks: InterceptorRule[] = [
  {
    title: 'Пульс',
    example: '/pulse',
    regex: /^\/pulse\/?$/,
    path: '/pulse',
  },
  {
    title: 'Пульс запись',
    example: '/pulse/pulse/item/520',
    regex: /^\/pulse\/pulse\/item\/([0-9A-z]+)$/,
    path: '/pulse/$1',
  },
  {
    title: 'Пульс фильтр таг',
    example: '/pulse/tag/280/filter/mine',
    regex: /^\/pulse\/(?:tag|filter)\/[0-9A-z/]+\/?$/,
    path: '/pulse',
  },
]
