import { markNavigation } from '@/core/router/current'
import { layers } from './layers'

/** The menu is on top from its first frame, but takes orders only once it has stopped. */
export async function closeMenu(menu: HTMLIonMenuElement): Promise<void> {
  // On wide screens it stands beside the page and never opens.
  if (!menu.matches('.show-menu')) return
  if (!(await menu.isOpen())) {
    const isOpen = await new Promise<boolean>((stopped) => {
      menu.addEventListener('ionDidOpen', () => stopped(true), { once: true })
      // A swipe that was broken off takes it back by itself.
      menu.addEventListener('ionDidClose', () => stopped(false), { once: true })
    })
    if (!isOpen) return
  }
  await menu.close()
}

/** Closes what lies on top of the page, if anything does. A window that is held stays, yet counts. */
export function closeTopmost(): boolean {
  const window = layers.at(-1)
  const menu = document.querySelector<HTMLIonMenuElement>('ion-menu.show-menu')
  if (window) void (window.ignoresBack() || window.close())
  else if (menu) void closeMenu(menu)
  return Boolean(window ?? menu)
}

/** Another page is to be seen: menu and windows over this one close, unless a guard objects. */
export function closeWindows(): void {
  markNavigation()
  for (const window of [...layers].reverse()) window.close(true)
  const menu = document.querySelector<HTMLIonMenuElement>('ion-menu.show-menu')
  if (menu) void closeMenu(menu)
}
