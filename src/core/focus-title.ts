/**
 * Focuses the title of a new page, so that screen readers go on there. Not while the menu is open or closing: it
 * would move the focus to its last entry and scroll there. Once it has closed, `restoreLostFocus` focuses the title.
 */
export function focusTitle(page: Element | null): void {
  if (document.querySelector('ion-menu.show-menu')) return
  const title = page?.querySelector('h1')
  if (!title || page?.contains(document.activeElement)) return
  title.tabIndex = -1
  title.focus({ preventScroll: true })
}
