import {
  actionSheetController,
  alertController,
  menuController,
  modalController,
  popoverController,
} from '@ionic/vue'

/** On an overlay: the back button finds it and leaves it open. */
export const disableBackButton = 'DISABLE_BACKBUTTON'

export type OverlayKind = 'alert' | 'actionSheet' | 'popover' | 'modal' | 'menu'

interface Overlay {
  dismiss(): Promise<boolean>
  [disableBackButton]?: boolean
}

const kinds: [OverlayKind, () => Promise<Overlay | undefined>][] = [
  ['alert', () => alertController.getTop()],
  ['actionSheet', () => actionSheetController.getTop()],
  ['popover', () => popoverController.getTop()],
  ['modal', () => modalController.getTop()],
  ['menu', openMenu],
]

async function openMenu(): Promise<Overlay | undefined> {
  const menu = await menuController.getOpen()
  return menu && { dismiss: () => menu.close() }
}

/**
 * Closes what lies on top of the page and tells its kind; an overlay that refuses counts as found.
 * With `anyTopLevel` the topmost of every kind is closed.
 */
export async function closeModals({ anyTopLevel = false } = {}): Promise<OverlayKind | undefined> {
  for (const [kind, findTop] of kinds) {
    // oxlint-disable-next-line no-await-in-loop -- the order decides which one is on top
    const top = await findTop()
    if (!top) continue
    if (!top[disableBackButton]) await top.dismiss()
    if (!anyTopLevel) return kind
  }
  return undefined
}

/** Closes the window on top, if any. */
export async function closeTopModal(): Promise<void> {
  const top = await modalController.getTop()
  await top?.dismiss()
}
