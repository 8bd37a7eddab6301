import { latePart, partIsThere } from '@/core/late-part'
import { appModules } from '@/core/modules/registry'
import { useDashboardStore } from './store'

// Made once: on the way back to home everything is there at once, and so is the place on the page.

/** What modules show on the home page, by the portal's names. */
export const homeWidgets = new Map(
  appModules().flatMap(({ name: module, homeWidgets: widgets = {} }) =>
    Object.entries(widgets).map(
      ([name, load]) => [name, { module, component: latePart(load, 2) }] as const,
    ),
  ),
)

/** Each module knows by itself when it has something to invite to. */
export const homeBanners = appModules().flatMap(({ homeBanner }) =>
  homeBanner ? [latePart(homeBanner, 2)] : [],
)

/** Each module draws its own tile, or nothing while it is closed. */
export const homeTiles = new Map(
  appModules().flatMap(({ homeTiles: tiles = {} }) =>
    Object.entries(tiles).map(([name, load]) => [name, latePart(load, 2)] as const),
  ),
)

/** A phone that has just started draws the first of them, and the rest below that afterwards. */
export const firstWidgets = 3

/** What home remembers is drawn at once, not widget by widget. */
export async function firstWidgetsAreThere(): Promise<void> {
  const { widgets, tiles } = useDashboardStore()
  const parts = [
    ...homeBanners,
    ...widgets.slice(0, firstWidgets).map((name) => homeWidgets.get(name)?.component),
    ...tiles.map((name) => homeTiles.get(name)),
  ]
  await Promise.allSettled(parts.map((part) => part && partIsThere(part)))
}
