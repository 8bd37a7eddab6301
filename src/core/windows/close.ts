import { layers, type Layer } from './layers'

export type OverlayKind = 'alert' | 'actionSheet' | 'popover' | 'modal' | 'menu'

/** What the framework itself lays over the page stands above the app's windows, its menu below them. */
const overlays = [
  ['alert', 'ion-alert'],
  ['actionSheet', 'ion-action-sheet'],
  ['popover', 'ion-popover'],
] as const

function topOverlay(name: (typeof overlays)[number][1]) {
  return [...document.querySelectorAll(name)].findLast(
    ({ classList }) => !classList.contains('overlay-hidden'),
  )
}

/** Something of the framework has the user's attention and gets the keys first. */
export function hasOverlay(): boolean {
  return overlays.some(([, name]) => topOverlay(name))
}

function* whatIsOpen(): Generator<[OverlayKind, Pick<Layer, 'close'> & Partial<Layer>]> {
  for (const [kind, name] of overlays) {
    const overlay = topOverlay(name)
    if (overlay) yield [kind, { close: () => overlay.dismiss() }]
  }
  const window = layers.at(-1)
  if (window) yield ['modal', window]
  const menu = document.querySelector<HTMLIonMenuElement>('ion-menu.show-menu')
  if (menu) yield ['menu', { close: () => closeMenu(menu) }]
}

/** The menu is on top from its first frame, but takes orders only once it has stopped. */
async function closeMenu(menu: HTMLIonMenuElement): Promise<void> {
  if (!(await menu.isOpen())) {
    await new Promise((done) => menu.addEventListener('ionDidOpen', done, { once: true }))
  }
  await menu.close()
}

/**
 * Closes what lies on top of the page and tells its kind; what refuses counts as found. With
 * `anyTopLevel` the topmost of every kind is closed.
 */
export async function closeModals({ anyTopLevel = false } = {}): Promise<OverlayKind | undefined> {
  for (const [kind, { close, isHeld }] of whatIsOpen()) {
    // oxlint-disable-next-line no-await-in-loop -- one after the other, from the top
    if (!isHeld?.()) await close()
    if (!anyTopLevel) return kind
  }
  return undefined
}

/** Closes the window on top, if any: what comes next stands on the page below. */
export async function closeTopModal(): Promise<void> {
  await layers.at(-1)?.close()
}
