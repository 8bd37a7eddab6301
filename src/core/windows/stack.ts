import { shallowReactive, type Component } from 'vue'

/** A window that was opened from code. The app root renders it. */
export interface ModalStackItem {
  id: string
  /** By default the alert. */
  component?: Component
  props: Record<string, unknown>
  listeners: {
    closed: (answer: unknown) => unknown
    beforeClosed?: (answer: unknown) => unknown
  }
  /** The body of the window. */
  content?: { html: string } | { component: Component; props?: Record<string, unknown> }
}

export const modalsStack: ModalStackItem[] = shallowReactive([])

let count = 0

export function pushModal(kind: string, item: Omit<ModalStackItem, 'id'>): void {
  count += 1
  modalsStack.push({ id: `${kind}-${count}`, ...item })
}

export function removeModal(item: ModalStackItem): void {
  const place = modalsStack.indexOf(item)
  if (place >= 0) modalsStack.splice(place, 1)
}
