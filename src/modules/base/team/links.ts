import type { InterceptorRule } from '@/core/links/rules'

export const teamLinks: InterceptorRule[] = [
  { title: 'Моя команда', example: '/team', regex: /^\/team$/, path: '/team' },
  {
    title: 'Моя команда -- Страница команды',
    example: '/team/173',
    regex: /^\/team\/(\d+)$/,
    path: '/team/$1',
  },
  {
    title: 'Моя команда -- Страница статистики пользователя',
    example: '/team/160/user/19171',
    regex: /^\/team\/(\d+)\/user\/(\d+)$/,
    path: '/team/$1/user/$2',
  },
  {
    title: 'Моя команда -- Страница статистики пользователя',
    example: '/team/193/user/19189/type/test',
    regex: /^\/team\/(\d+)\/user\/(\d+)\/type\/(\w+)$/,
    path: '/team/$1/user/$2?category=$3',
  },
]
