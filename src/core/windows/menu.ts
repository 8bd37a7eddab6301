import { returnFocusHere } from '@/core/lost-focus'

const menu = () => document.querySelector('ion-menu')

/** Waits until the menu's element is defined, which happens after the first render. */
export async function openMenu(): Promise<void> {
  await customElements.whenDefined('ion-menu')
  const element = menu()
  if (!element) return
  returnFocusHere(element)
  await element.open()
}

/** Hides or shows the menu beside the page on wide screens. */
export function enableMenu(isEnabled: boolean): void {
  const element = menu()
  if (element) element.disabled = !isEnabled
}
