import type { InterceptorRule } from '@/core/links/rules'

export const blogLinks: InterceptorRule[] = [
  { title: 'Блоги', example: '/blogs', regex: /^\/blogs$/, path: '/blogs' },
  { title: 'Блоги', example: '/blogs/user/5', regex: /^\/blogs\/(.+)/, path: '/blogs/$1' },
]
