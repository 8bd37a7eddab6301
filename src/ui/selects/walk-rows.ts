/** Arrow keys move through the rows of a list, also from its search field. Enter and space choose. */
export function walkRows(event: KeyboardEvent, list: HTMLElement): void {
  const rows = [...list.querySelectorAll<HTMLElement>('[role="option"]')]
  const current = rows.findIndex((row) => row === document.activeElement)
  const isChoosing = event.key === 'Enter' || event.key === ' '
  const targets: Record<string, HTMLElement | undefined> = {
    ArrowDown: rows[current + 1],
    ArrowUp: rows[current - 1],
    ...(current >= 0 && { Home: rows[0], End: rows.at(-1) }),
  }
  const target = targets[event.key]
  if (target) target.focus()
  else if (isChoosing && current >= 0) rows[current]?.click()
  // Enter in the search field must not submit the form around the select.
  else if (event.key !== 'Enter' || !(event.target instanceof HTMLInputElement)) return
  event.preventDefault()
}
