const menu = () => document.querySelector('ion-menu')

/** The menu comes to life behind the first screen: who asks for it earlier waits. */
export async function openMenu(): Promise<void> {
  await customElements.whenDefined('ion-menu')
  await menu()?.open()
}

/** On a wide screen one can do without the menu beside the page. */
export function enableMenu(isEnabled: boolean): void {
  const element = menu()
  if (element) element.disabled = !isEnabled
}
