import { watch } from 'vue'
import { plural } from '@/core/texts'
import { showToast } from '@/core/windows/toast'

/** Shows a toast when a text exceeds its limit, one at a time. */
export function useLimitToast(count: () => number, limit: () => number): void {
  let isShown = false
  watch(count, async (now, before) => {
    if (isShown || !limit() || now <= limit() || now <= before) return
    isShown = true
    const toast = await showToast({
      message: plural('editor.reached_char_limit', limit()),
      showCloseButton: true,
      closeButtonText: 'X',
    })
    await toast?.onDidDismiss()
    isShown = false
  })
}
