import { nextTick } from 'vue'

/**
 * What had the focus has gone or is off now, as "next" under the next question. Whoever works by keys or
 * listens to the screen goes on at this element instead of at the start of the page.
 */
export async function takeLostFocus(find: () => HTMLElement | null | undefined): Promise<void> {
  await nextTick()
  const { activeElement: former } = document
  const element = find()
  if (!element || (former && former !== document.body && !former.matches(':disabled'))) return
  if (!element.matches('input, textarea, [contenteditable], [tabindex]')) {
    element.tabIndex = -1
    element.dataset.unmarked = ''
  }
  element.focus({ preventScroll: true })
}
