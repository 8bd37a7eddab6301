import type { LocationQueryRaw, RouteLocationRaw } from 'vue-router'
import type { Id } from '@/core/store/entities'

/** Address of a person's profile. */
export function userProfile({
  id = '',
  query,
}: { id?: Id; query?: LocationQueryRaw } = {}): RouteLocationRaw & object {
  return { path: `/profile/user/${encodeURIComponent(id)}`, query }
}
