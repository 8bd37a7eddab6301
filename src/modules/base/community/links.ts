import type { InterceptorRule } from '@/core/links/rules'

export const communityLinks: InterceptorRule[] = [
  {
    title: 'Модуль сообщества',
    example: '/community',
    regex: /^\/community$/,
    path: '/community',
  },
  {
    title: 'Сообщество 2',
    example: '/community/community/2',
    regex: /^\/community\/community\/([0-9]+)$/,
    path: '/community/$1',
  },
  {
    title: 'Сообщество 2, создать запись',
    example: '/community/community/2/create',
    regex: /^\/community\/community\/([0-9]+)\/create$/,
    path: '/community/$1/new',
  },
  {
    title: 'Сообщество 2, запись номер 8',
    example: '/community/community/2/material/8',
    regex: /^\/community\/community\/([0-9]+)\/material\/([0-9]+)$/,
    path: '/community/$1/record/$2',
  },
]
