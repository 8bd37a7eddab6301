import { shallowRef } from 'vue'
import { escapeHtml, plainText } from './text'

const cleaner = shallowRef<(html: string) => string>()
let isLoading = false

/**
 * `cleanHtml` for titles, captions and hints. Most are plain text, so its code loads with the first one that
 * has markup; until then that one shows as plain text.
 */
export function cleanWords(html: string): string {
  if (!/[<&]/.test(html)) return html
  if (cleaner.value) return cleaner.value(html)
  if (!isLoading) {
    isLoading = true
    import('./clean').then(
      ({ cleanHtml }) => (cleaner.value = cleanHtml),
      () => (isLoading = false),
    )
  }
  return escapeHtml(plainText(html))
}
