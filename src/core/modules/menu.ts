import { useModulesStore, type ModuleAccess } from './modules'
import type { MenuItem } from './module'
import { appModules } from './registry'

interface MenuEntry extends MenuItem {
  /** The module that the entry belongs to. */
  name: string
  showInMenu: boolean
}

/** Tests and dialogues always follow lessons. */
const afterLessons: Record<string, number> = { tests: 0.01, dialog: 0.11 }

/** Sorts the menu entries by the portal's order; equal ones keep the order of the modules. */
export function orderMenu(
  entries: readonly (MenuItem & { name: string })[],
  access: (name: string) => ModuleAccess,
): MenuEntry[] {
  const lessons = access('lessons').order
  return entries
    .map((entry) => {
      const { order, showInMenu } = access(entry.name)
      const offset = lessons ? afterLessons[entry.name] : undefined
      return {
        ...entry,
        order: offset === undefined ? (order ?? entry.order) : lessons! + offset,
        showInMenu: showInMenu ?? true,
      }
    })
    .sort((a, b) => a.order - b.order)
}

export function menuEntries(): (MenuItem & { name: string })[] {
  return appModules().flatMap(({ name, menu }) => (menu ? [{ ...menu, name }] : []))
}

/** The entries of the side menu. Reactive. */
export function getMenuItems(): MenuEntry[] {
  return orderMenu(menuEntries(), useModulesStore().getModuleByName)
}
