import { t } from '@/core/texts'
import { showToast, type ToastOptions } from '@/core/windows/toast'

/**
 * Copies to the phone's clipboard and tells how it went: a successful copy with the given words or
 * toast. Returns whether the text is there.
 */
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
    // Some web views have no clipboard, or refuse it to a page under their own address.
    return copyFromField(text)
  }
}

function copyFromField(text: string): boolean {
  const focused = document.activeElement
  const field = document.createElement('textarea')
  field.value = text
  // With a keyboard on its way the page would jump.
  field.readOnly = true
  field.style.cssText = 'position: fixed; top: 0; opacity: 0'
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  if (focused instanceof HTMLElement) focused.focus({ preventScroll: true })
  return isCopied
}
