import type { InterceptorRule } from '@/core/links/rules'

/** Links to the portal's pages of the own profile, sign-in and sign-out. */
export const profileLinks: InterceptorRule[] = [
  { title: 'Мой профиль', example: '/profile', regex: /^\/profile$/, path: '/profile/me' },
  {
    title: 'Показатели эффективности',
    example: '/profile/efficiency',
    regex: /^\/profile\/efficiency$/,
    path: '/efficiency',
  },
  {
    title: 'Настройки профиля',
    example: '/profile/edit',
    regex: /^\/profile\/edit$/,
    path: '/settings',
  },
  {
    title: 'Профиль другого пользователя',
    example: '/profile/19740',
    regex: /^\/profile\/(\d+)$/,
    path: '/profile/user/$1',
  },
  {
    title: 'История баллов',
    example: '/profile/progress/page/1/statistics/karma',
    regex: /^\/profile\/progress\/page\/\d+\/statistics\/(score|karma|payment)$/,
    path: '/statistic/$1',
  },
  {
    title: 'Новый пароль по ссылке из письма',
    example: '/login/password/aB3_x-9',
    regex: /^\/login\/password\/([\w-]+)$/,
    path: '/login/password/$1',
  },
  { title: 'Выход', example: '/logout', regex: /^\/logout$/, path: '/logout' },
  { title: 'Вход', example: '/login', regex: /^\/login$/, path: '/login' },
]
