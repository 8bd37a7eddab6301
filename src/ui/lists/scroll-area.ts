/** The nearest area that scrolls the element, also when it belongs to a page of the framework. */
export function scrollAreaOf(element: Element): Element {
  let node: Element | null = element
  while (node) {
    if (/auto|scroll/.test(getComputedStyle(node).overflowY)) return node
    const root: Node = node.getRootNode()
    node =
      node.assignedSlot ?? node.parentElement ?? (root instanceof ShadowRoot ? root.host : null)
  }
  return document.scrollingElement ?? document.documentElement
}
