import { toastController, type ToastOptions as FrameworkOptions } from '@ionic/vue'

export interface ToastOptions extends Omit<FrameworkOptions, 'message'> {
  message?: string
  showCloseButton?: boolean
  closeButtonText?: string
}

/** A short notice at the foot of the screen. Resolves with the notice, or nothing without a text. */
export async function showToast({
  message,
  showCloseButton = false,
  closeButtonText = '✕',
  buttons = [],
  ...options
}: ToastOptions): Promise<HTMLIonToastElement | undefined> {
  if (!message) return undefined
  const toast = await toastController.create({
    duration: 3000,
    position: 'bottom',
    mode: 'md',
    cssClass: 'qv-toast',
    message,
    buttons: showCloseButton ? [...buttons, { text: closeButtonText, role: 'cancel' }] : buttons,
    ...options,
  })
  await toast.present()
  return toast
}
