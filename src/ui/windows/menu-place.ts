export type MenuPlacement = `${'top' | 'bottom'}${'' | '-start' | '-end'}`

interface Box {
  top: number
  bottom: number
  left: number
  right: number
}

const gap = 10
const edge = 8

/** The menu's place at its button, on the side with more room. */
export function menuPlace(
  placement: MenuPlacement,
  button: Box,
  menu: { width: number; height: number },
  screen: { width: number; height: number },
) {
  const room = { top: button.top - gap - edge, bottom: screen.height - button.bottom - gap - edge }
  const [preferred, other] = placement.startsWith('top')
    ? (['top', 'bottom'] as const)
    : (['bottom', 'top'] as const)
  const side = menu.height > room[preferred] && room[other] > room[preferred] ? other : preferred

  const left = placement.endsWith('start')
    ? button.left
    : placement.endsWith('end')
      ? button.right - menu.width
      : (button.left + button.right - menu.width) / 2
  const maxHeight = Math.max(room[side], 0)
  return {
    left: Math.max(edge, Math.min(left, screen.width - edge - menu.width)),
    top:
      side === 'bottom' ? button.bottom + gap : button.top - gap - Math.min(menu.height, maxHeight),
    maxHeight,
  }
}
