import { inject, type ComputedRef, type InjectionKey } from 'vue'

export interface CloseOptions {
  /** The user pressed a button of the window, instead of leaving it by a tap beside it. */
  closeByButton: boolean
}

interface ModalContext {
  close: (answer?: unknown, options?: CloseOptions) => Promise<void>
  isOpen: ComputedRef<boolean>
}

export const modalKey: InjectionKey<ModalContext> = Symbol('qvModal')

/** The window that the component stands in, if any. */
export function useModal(): ModalContext | undefined {
  return inject(modalKey, undefined)
}
