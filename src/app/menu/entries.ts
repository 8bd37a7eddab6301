import type { RouteLocationNormalizedLoaded } from 'vue-router'
import type { MenuItem } from '@/core/modules/module'
import { openWithState } from '@/core/router/navigation-state'

/** Entries of modules have the module's name. */
export type Entry = MenuItem & { name?: string }

function entry(key: string, icon: string, url: string, activeRoutes: string[] = []): Entry {
  return { order: 0, icon, i18n: `menu.views.MenuSlide.item${key}`, url, activeRoutes }
}

/** Entries of the app itself. Signing out is the last. */
export function coreEntries(isDeveloper: boolean): Entry[] {
  const tools = [
    entry('Admin', 'key', '/admin', ['admin']),
    entry('Tools', 'wrench', '/tools', ['tools']),
  ]
  // Without `allowed` the page asks first.
  const leave = () => openWithState('/logout', { allowed: true })
  const logout = { ...entry('Logout', 'logout', '/logout'), action: leave }
  return [...(isDeveloper ? tools : []), logout]
}

/** Whether the open page belongs to the entry. */
export function isCurrent({ activeRoutes, name }: Entry, route: RouteLocationNormalizedLoaded) {
  return activeRoutes?.includes(String(route.name)) ?? route.meta.module === name
}
