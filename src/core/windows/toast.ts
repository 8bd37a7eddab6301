import { shallowReactive, watch } from 'vue'

export interface ToastButton {
  text: string
  /** What the end of the toast tells of the button. */
  role?: string
  /** The toast stays when it answers false. */
  handler?: () => unknown
}

export interface ToastOptions {
  /** HTML; each paragraph is a line of its own. */
  message?: string
  /** In ms; 0: until somebody closes it. */
  duration?: number
  position?: 'top' | 'middle' | 'bottom'
  showCloseButton?: boolean
  closeButtonText?: string
  buttons?: ToastButton[]
  /** Takes the place of the toast that came with the same one. */
  id?: string
  /** It goes early once this is true: something else tells the same. */
  dismissWhen?: () => boolean
}

export interface Toast {
  dismiss: (role?: string) => void
  /** Settles when it has gone. */
  onDidDismiss: () => Promise<{ role?: string }>
}

interface ShownToast extends Toast {
  key: number
  id?: string
  message: string
  position: 'top' | 'middle' | 'bottom'
  buttons: ToastButton[]
}

/** What the app root shows, the oldest first. */
export const toasts: ShownToast[] = shallowReactive([])
let count = 0

/** A short notice at the foot of the screen. Resolves with the notice, or nothing without a text. */
export async function showToast({
  message,
  duration = 3000,
  position = 'bottom',
  showCloseButton = false,
  closeButtonText = '✕',
  buttons = [],
  id,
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
    // In the very place of the former one: while that faded out, both would be there.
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
  const stop = watch(dismissWhen, (isShownAlready) => isShownAlready && toast.dismiss())
  if (duration) timer = setTimeout(toast.dismiss, duration)
  return toast
}

interface UndoOptions {
  message: string
  undoText: string
  duration?: number
}

/**
 * Tells of a change that can still be taken back. What can't be undone on the portal goes out only
 * after 'gone', which comes at once when the app goes out of sight: a phone may end it there.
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
