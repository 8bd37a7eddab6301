import type { RouteLocationNormalizedLoaded } from 'vue-router'
import type { MenuItem } from '@/core/modules/module'
import { openWithState } from '@/core/router/navigation-state'

/** An entry of a module has its name; those of the app itself have none. */
export type Entry = MenuItem & { name?: string }

function entry(key: string, icon: string, url: string, activeRoutes: string[] = []): Entry {
  return { order: 0, icon, i18n: `menu.views.MenuSlide.item${key}`, url, activeRoutes }
}

/** Entries of the app itself. The way out is always the last one. */
export function coreEntries(isDeveloper: boolean): Entry[] {
  const tools = [
    entry('Admin', 'key', '/admin', ['admin']),
    entry('Tools', 'wrench', '/tools', ['tools']),
  ]
  // Whoever comes by a link is asked first.
  const leave = () => openWithState('/logout', { allowed: true })
  const logout = { ...entry('Logout', 'logout', '/logout'), action: leave }
  return [...(isDeveloper ? tools : []), logout]
}

/** Whether the open page is the entry's: by default any page of its module. */
export function isCurrent({ activeRoutes, name }: Entry, route: RouteLocationNormalizedLoaded) {
  return activeRoutes?.includes(String(route.name)) ?? route.meta.module === name
}
