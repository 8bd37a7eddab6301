/** Arrow keys walk through the rows of a list, from its search field too; Enter and space choose. */
export function walkRows(event: KeyboardEvent, list: HTMLElement): void {
  const rows = [...list.querySelectorAll<HTMLElement>('[role="option"]')]
  const at = rows.findIndex((row) => row === document.activeElement)
  const isChoosing = event.key === 'Enter' || event.key === ' '
  const targets: Record<string, HTMLElement | undefined> = {
    ArrowDown: rows[at + 1],
    ArrowUp: rows[at - 1],
    ...(at >= 0 && { Home: rows[0], End: rows.at(-1) }),
  }
  const target = targets[event.key]
  if (target) target.focus()
  else if (isChoosing && at >= 0) rows[at]?.click()
  // From the search field Enter would send the form around the select.
  else if (event.key !== 'Enter' || !(event.target instanceof HTMLInputElement)) return
  event.preventDefault()
}
