import type { InterceptorRule } from '@/core/links/rules'

/** The portal's pages for coming in and going out. */
export const profileLinks: InterceptorRule[] = [
  {
    title: 'Новый пароль по ссылке из письма',
    example: '/login/password/aB3_x-9',
    regex: /^\/login\/password\/([\w-]+)$/,
    path: '/login/password/$1',
  },
  { title: 'Выход', example: '/logout', regex: /^\/logout$/, path: '/logout' },
  { title: 'Вход', example: '/login', regex: /^\/login$/, path: '/login' },
]
