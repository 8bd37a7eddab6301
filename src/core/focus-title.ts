/** What had the focus left with the old page; a screen reader goes on with the new one's title. */
export function focusTitle(page: Element | null): void {
  const title = page?.querySelector('h1')
  if (!title || page?.contains(document.activeElement)) return
  title.tabIndex = -1
  title.focus({ preventScroll: true })
}
