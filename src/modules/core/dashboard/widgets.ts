import { latePart } from '@/core/late-part'
import { appModules } from '@/core/modules/registry'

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
