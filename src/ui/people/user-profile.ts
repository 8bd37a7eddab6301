import type { LocationQueryRaw, RouteLocationRaw } from 'vue-router'
import type { Id } from '@/core/store/entities'

/** The page about a person; every link to one comes from here. */
export function userProfile({
  id = '',
  query,
}: { id?: Id; query?: LocationQueryRaw } = {}): RouteLocationRaw & object {
  return { path: `/profile/user/${encodeURIComponent(id)}`, query }
}
