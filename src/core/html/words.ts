import { shallowRef } from 'vue'
import { escapeHtml, plainText } from './text'

const cleaner = shallowRef<(html: string) => string>()
let isComing = false

/**
 * `cleanHtml` for titles, captions and hints, which mostly are plain words: its code comes with the first
 * that isn't, and that one shows without its markup until then.
 */
export function cleanWords(html: string): string {
  if (!/[<&]/.test(html)) return html
  if (cleaner.value) return cleaner.value(html)
  if (!isComing) {
    isComing = true
    import('./clean').then(
      ({ cleanHtml }) => (cleaner.value = cleanHtml),
      () => (isComing = false),
    )
  }
  return escapeHtml(plainText(html))
}
