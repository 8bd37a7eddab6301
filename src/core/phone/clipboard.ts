import { t } from '@/core/texts'
import { showToast, type ToastOptions } from '@/core/windows/toast'

/** Copies a text and shows a toast, on success with `notice`. Returns whether it has worked. */
export async function copyText(text: string, notice: string | ToastOptions = {}): Promise<boolean> {
  const isCopied = await write(text)
  const toast = typeof notice === 'string' ? { message: notice } : notice
  void showToast(
    isCopied
      ? { message: t('common.copied'), duration: 1500, id: 'copied', ...toast }
      : { message: t('common.copy_failed'), id: 'copied' },
  )
  return isCopied
}

async function write(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    // Some web views have no clipboard API or refuse it.
    return copyFromField(text)
  }
}

function copyFromField(text: string): boolean {
  const focused = document.activeElement
  const field = document.createElement('textarea')
  field.value = text
  // Otherwise the keyboard opens and the page jumps.
  field.readOnly = true
  field.setAttribute('aria-hidden', 'true')
  field.style.cssText = 'position: fixed; top: 0; opacity: 0'
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  if (focused instanceof HTMLElement) focused.focus({ preventScroll: true })
  return isCopied
}
