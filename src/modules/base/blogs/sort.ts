import type { Id } from '@/core/store/entities'

/** The order of the posts; an empty `sort` is the portal's own. */
export interface BlogSort {
  id: Id
  sort: string
  order: 'ASC' | 'DESC' | ''
}

export const unsorted: BlogSort = { id: 0, sort: '', order: '' }
export const newestFirst: BlogSort = { id: 1, sort: 'date', order: 'DESC' }

export const sorts = [
  { id: 0, sort: '', title: 'blogs.common.sort.reset' },
  { id: 1, sort: 'date', title: 'blogs.common.sort.date' },
  { id: 2, sort: 'views', title: 'blogs.common.sort.views' },
  { id: 3, sort: 'popularity', title: 'blogs.common.sort.popularity' },
]

/** Sorts descending first. Choosing the same again reverses the order. */
export function nextSort(active: BlogSort, { id, sort }: Pick<BlogSort, 'id' | 'sort'>): BlogSort {
  if (id === unsorted.id) return unsorted
  return { id, sort, order: active.id === id && active.order === 'DESC' ? 'ASC' : 'DESC' }
}
