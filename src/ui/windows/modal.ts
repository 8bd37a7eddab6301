import { inject, type ComputedRef, type InjectionKey } from 'vue'

interface CloseOptions {
  /** The user pressed a button of the window, instead of leaving it by a tap beside it. */
  closeByButton: boolean
  /** Nobody has turned away from the window: a push or a link leads to another page. */
  isLedAway?: boolean
}

/** Asked before a window closes; only true lets it go. */
export type CloseGuard = (options: CloseOptions) => unknown

/** Closes a window with an answer. Settles when it has gone, or at once when its guard objects. */
export type CloseModal = (answer?: unknown, options?: CloseOptions) => Promise<void>

/** The answer of a window that nobody has left: its page, or the way to another one, took it along. */
export const forced = { closedByForce: true }
export const wasForced = (answer: unknown) => Object(answer).closedByForce === true

interface ModalContext {
  close: CloseModal
  isOpen: ComputedRef<boolean>
}

export const modalKey: InjectionKey<ModalContext> = Symbol('qvModal')

/** The window that the component stands in, if any. */
export function useModal(): ModalContext | undefined {
  return inject(modalKey, undefined)
}
