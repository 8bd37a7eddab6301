import { lazyComponent, preloadComponent } from '@/core/lazy-component'
import { useModulesStore } from '@/core/modules/modules'
import { appModules } from '@/core/modules/registry'
import { useDashboardStore } from './store'

// Made once: on the way back to home everything is there at once, and so is the place on the page.

/** What modules show on the home page, by the portal's names. */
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

/** In the portal's order. A closed module shows none, but home itself is never closed. */
export function openParts(parts: typeof homeWidgets, names: readonly string[]) {
  const isOpen = useModulesStore().getModulesAccessByName
  return names.flatMap((name) => {
    const part = parts.get(name)
    return part && (part.module === 'dashboard' || isOpen(part.module)) ? [{ name, ...part }] : []
  })
}

/** Each module knows by itself when it has something to invite to. */
export const homeBanners = appModules().flatMap(({ homeBanner }) =>
  homeBanner ? [lazyComponent(homeBanner, 2)] : [],
)

/** A phone that has just started draws the first of them, and the rest below that afterwards. */
export const firstWidgets = 3

/** What home remembers is drawn at once, not widget by widget. */
export async function preloadFirstWidgets(): Promise<void> {
  const { widgets, tiles } = useDashboardStore()
  const parts = [
    ...homeBanners,
    ...widgets.slice(0, firstWidgets).map((name) => homeWidgets.get(name)?.component),
    ...tiles.map((name) => homeTiles.get(name)?.component),
  ]
  await Promise.allSettled(parts.map((part) => part && preloadComponent(part)))
}
