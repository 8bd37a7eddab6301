/** A message in view, and the share of its height above the upper edge of the view. */
export interface ScrollAnchor {
  message: Element
  shareAbove: number
}

const top = (element: Element) => element.getBoundingClientRect().top

/**
 * Safari gives wrong positions for messages in sections that it skips (`content-visibility`), so the
 * section in view is found first.
 */
export function findAnchor(area: Element): ScrollAnchor | undefined {
  const edge = top(area)
  const isInView = (element: Element) => element.getBoundingClientRect().bottom > edge
  const section = [...area.querySelectorAll('.message-section')].find(isInView)
  const message = [...(section?.querySelectorAll('[data-message]') ?? [])].find(isInView)
  if (!message) return undefined
  const { top: messageTop, height } = message.getBoundingClientRect()
  return { message, shareAbove: (edge - messageTop) / height }
}

/** Scrolls the message back to where it was in the view. Returns the distance scrolled. */
export function restoreAnchor(area: Element, anchor?: ScrollAnchor): number {
  if (!anchor?.message.isConnected) return 0
  const { top: messageTop, height } = anchor.message.getBoundingClientRect()
  const distance = messageTop + anchor.shareAbove * height - top(area)
  area.scrollTop += distance
  return distance
}
