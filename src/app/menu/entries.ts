import type { MenuItem } from '@/core/modules/module'

function entry(key: string, icon: string, url: string, activeRoutes: string[] = []): MenuItem {
  return { order: 0, icon, i18n: `menu.views.MenuSlide.item${key}`, url, activeRoutes }
}

/** Entries of the app itself. The way out is always the last one. */
export function coreEntries(isDeveloper: boolean): MenuItem[] {
  const tools = [
    entry('Admin', 'key', '/admin', ['admin']),
    entry('Tools', 'wrench', '/tools', ['tools']),
  ]
  return [...(isDeveloper ? tools : []), entry('Logout', 'logout', '/logout')]
}
