import { lazyComponent, preloadComponent } from '@/core/lazy-component'
import { useModulesStore } from '@/core/modules/modules'
import { appModules } from '@/core/modules/registry'
import { useDashboardStore } from './store'

// Created once, so that a return to home draws everything at once and restores the scroll position.

/** Components of all modules for the home page, by the portal's names. */
const partsOf = (kind: 'homeWidgets' | 'homeTiles') =>
  new Map(
    appModules().flatMap(({ name: module, [kind]: parts = {} }) =>
      Object.entries(parts).map(
        ([name, load]) => [name, { module, component: lazyComponent(load, 2) }] as const,
      ),
    ),
  )
export const homeWidgets = partsOf('homeWidgets')
export const homeTiles = partsOf('homeTiles')

/** Components of open modules, in the portal's order. Home's own are always open. */
export function openParts(parts: typeof homeWidgets, names: readonly string[]) {
  const isOpen = useModulesStore().getModulesAccessByName
  return names.flatMap((name) => {
    const part = parts.get(name)
    return part && (part.module === 'dashboard' || isOpen(part.module)) ? [{ name, ...part }] : []
  })
}

/** Each banner decides itself whether to show anything. */
export const homeBanners = appModules().flatMap(({ homeBanner }) =>
  homeBanner ? [lazyComponent(homeBanner, 2)] : [],
)

/** Number of widgets on the first screen. */
export const firstWidgets = 3

/** Loads the code of the first screen's widgets, so that they are drawn together. */
export async function preloadFirstWidgets(): Promise<void> {
  const { widgets, tiles } = useDashboardStore()
  const parts = [
    ...homeBanners,
    ...widgets.slice(0, firstWidgets).map((name) => homeWidgets.get(name)?.component),
    ...tiles.map((name) => homeTiles.get(name)?.component),
  ]
  await Promise.allSettled(parts.map((part) => part && preloadComponent(part)))
}
