import { shallowReactive, watch } from 'vue'

export interface ToastButton {
  text: string
  /** Passed to `onDidDismiss` after a tap on this button. */
  role?: string
  /** The toast stays if it returns false. */
  handler?: () => unknown
}

export interface ToastOptions {
  /** HTML. */
  message?: string
  /** In ms; with 0 the toast stays until it is closed. */
  duration?: number
  position?: 'top' | 'middle' | 'bottom'
  showCloseButton?: boolean
  closeButtonText?: string
  buttons?: ToastButton[]
  /** Replaces the toast with the same id. */
  id?: string
  /** Dismisses the toast once this is true. Reactive. */
  dismissWhen?: () => boolean
}

export interface Toast {
  dismiss: (role?: string) => void
  onDidDismiss: () => Promise<{ role?: string }>
}

interface ShownToast extends Toast {
  key: number
  id?: string
  message: string
  position: 'top' | 'middle' | 'bottom'
  buttons: ToastButton[]
}

/** The open toasts, oldest first. */
export const toasts: ShownToast[] = shallowReactive([])
let count = 0

/** Shows a toast and returns it; undefined without a message. */
export async function showToast({
  message,
  duration = 3000,
  position = 'bottom',
  showCloseButton = false,
  closeButtonText = '✕',
  buttons = [],
  // The same message again, as after a second tap, is shown once.
  id = buttons.length > 0 ? undefined : message,
  dismissWhen = () => false,
}: ToastOptions): Promise<Toast | undefined> {
  if (!message) return undefined
  const former = id ? toasts.find((toast) => toast.id === id) : undefined
  former?.dismiss()

  let timer: ReturnType<typeof setTimeout> | undefined
  let settle: (end: { role?: string }) => void
  const gone = new Promise<{ role?: string }>((resolve) => {
    settle = resolve
  })
  const toast: ShownToast = {
    // The same key as the replaced toast: with another one both would show while it fades out.
    key: former?.key ?? (count += 1),
    id,
    message,
    position,
    buttons: showCloseButton ? [...buttons, { text: closeButtonText, role: 'cancel' }] : buttons,
    dismiss(role) {
      clearTimeout(timer)
      stop()
      const place = toasts.indexOf(toast)
      if (place >= 0) toasts.splice(place, 1)
      settle({ role })
    },
    onDidDismiss: () => gone,
  }
  toasts.push(toast)
  const stop = watch(dismissWhen, (isDue) => isDue && toast.dismiss())
  if (duration) timer = setTimeout(toast.dismiss, duration)
  return toast
}

interface UndoOptions {
  message: string
  undoText: string
  duration?: number
}

/**
 * Shows a toast with "undo". Send a change that the portal can't undo only after 'gone'. That comes at once
 * when the app is hidden, as the phone may end it then.
 */
export async function showUndoToast({
  message,
  undoText,
  duration = 3500,
}: UndoOptions): Promise<'undone' | 'gone'> {
  const toast = await showToast({ message, duration, buttons: [{ text: undoText, role: 'undo' }] })
  const leave = () => document.hidden && toast?.dismiss()
  document.addEventListener('visibilitychange', leave)
  const end = await toast?.onDidDismiss()
  document.removeEventListener('visibilitychange', leave)
  return end?.role === 'undo' ? 'undone' : 'gone'
}
