import { markNavigation } from '@/core/router/current'
import { layers } from './layers'

/** Closes the side menu. While it is opening it ignores `close()`: wait for the end of its animation. */
export async function closeMenu(menu: HTMLIonMenuElement): Promise<void> {
  // On wide screens the menu is always visible.
  if (!menu.matches('.show-menu')) return
  if (!(await menu.isOpen())) {
    const isOpen = await new Promise<boolean>((resolve) => {
      menu.addEventListener('ionDidOpen', () => resolve(true), { once: true })
      // The user has broken off a swipe.
      menu.addEventListener('ionDidClose', () => resolve(false), { once: true })
    })
    if (!isOpen) return
  }
  await menu.close()
}

const openMenu = () => document.querySelector<HTMLIonMenuElement>('ion-menu.show-menu')

/** Whether a window or the menu is open. */
export const isWindowOpen = (): boolean => layers.length > 0 || openMenu() !== null

/** Closes the topmost window or the menu. Returns false if neither is open. A window may ignore it. */
export function closeTopmost(): boolean {
  const window = layers.at(-1)
  const menu = openMenu()
  if (window) void (window.ignoresBack() || window.close())
  else if (menu) void closeMenu(menu)
  return Boolean(window ?? menu)
}

/** Call it before opening another page: closes the menu and all windows, unless a guard refuses. */
export function closeWindows(): void {
  markNavigation()
  for (const window of [...layers].reverse()) window.close(true)
  const menu = openMenu()
  if (menu) void closeMenu(menu)
}
