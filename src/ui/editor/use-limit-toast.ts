import { watch } from 'vue'
import { plural } from '@/core/texts'
import { showToast } from '@/core/windows/toast'

/** Says that a text has grown over its limit; once, until the notice has gone. */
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
