import { layers } from './layers'

export type OverlayKind = 'modal' | 'menu'

function openMenu(): HTMLIonMenuElement | null {
  return document.querySelector<HTMLIonMenuElement>('ion-menu.show-menu')
}

/** The menu is on top from its first frame, but takes orders only once it has stopped. */
async function closeMenu(menu: HTMLIonMenuElement): Promise<void> {
  if (!(await menu.isOpen())) {
    await new Promise((done) => menu.addEventListener('ionDidOpen', done, { once: true }))
  }
  await menu.close()
}

/** What lies over the page, from the top. */
function* whatIsOpen(): Generator<[OverlayKind, close: () => unknown]> {
  const window = layers.at(-1)
  if (window) yield ['modal', () => window.isHeld() || window.close()]
  const menu = openMenu()
  if (menu) yield ['menu', () => closeMenu(menu)]
}

/**
 * Closes what lies on top of the page and tells its kind; a window that is held counts as found. With
 * `anyTopLevel` the topmost of every kind is closed.
 */
export function closeModals({ anyTopLevel = false } = {}): OverlayKind | undefined {
  for (const [kind, close] of whatIsOpen()) {
    close()
    if (!anyTopLevel) return kind
  }
  return undefined
}

/** Another page is to be seen: every window over this one closes, unless its guard objects. */
export function closeWindows(): void {
  for (const window of layers.toReversed()) window.close()
}
