import { shallowReactive, type Component } from 'vue'

/** A window that code has opened; the app root shows it. */
export interface ModalStackItem {
  id: string
  /** The shared alert unless another window is named. */
  component?: Component
  props: Record<string, unknown>
  listeners: {
    closed: (answer: unknown) => unknown
    beforeClosed?: (answer: unknown) => unknown
  }
  /** What the window shows as its body. */
  content?: { html: string } | { component: Component; props?: Record<string, unknown> }
}

export const modalsStack: ModalStackItem[] = shallowReactive([])

let count = 0

export function pushModal(kind: string, item: Omit<ModalStackItem, 'id'>): void {
  count += 1
  modalsStack.push({ id: `${kind}-${count}`, ...item })
}

/** Does nothing when the window has gone already. */
export function removeModal(item: ModalStackItem): void {
  const place = modalsStack.indexOf(item)
  if (place >= 0) modalsStack.splice(place, 1)
}
