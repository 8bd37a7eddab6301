/** Focuses the title of a new page, so that screen readers go on there. */
export function focusTitle(page: Element | null): void {
  const title = page?.querySelector('h1')
  if (!title || page?.contains(document.activeElement)) return
  title.tabIndex = -1
  title.focus({ preventScroll: true })
}
