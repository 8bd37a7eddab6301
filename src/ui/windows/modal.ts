import { inject, type ComputedRef, type InjectionKey } from 'vue'

interface CloseOptions {
  /** By a button or a swipe, not by a tap beside the window, Escape or the back button. */
  closeByButton: boolean
  /** A link or push notification opens another page. */
  isNavigation?: boolean
}

/** Called before a window closes; only true allows it. */
export type CloseGuard = (options: CloseOptions) => unknown

/** Closes a window with an answer. Resolves when it has closed, or at once if its guard objects. */
export type CloseModal = (answer?: unknown, options?: CloseOptions) => Promise<void>

/** Result of a window closed by navigation or unmounting, not by the user. */
export const closedByForce = { closedByForce: true }
export const isClosedByForce = (answer: unknown) => Object(answer).closedByForce === true

interface ModalContext {
  close: CloseModal
  isOpen: ComputedRef<boolean>
}

export const modalKey: InjectionKey<ModalContext> = Symbol('qvModal')

/** The window around the component, if any. */
export function useModal(): ModalContext | undefined {
  return inject(modalKey, undefined)
}
