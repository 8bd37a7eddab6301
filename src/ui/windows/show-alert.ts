import type { Component } from 'vue'
import { plainText } from '@/core/html/text'
import { pushModal } from '@/core/windows/stack'
import { showToast } from '@/core/windows/toast'
import type { WindowButton } from './button'
import type { CloseGuard } from './modal'
import ResultAlertContent from './ResultAlertContent.vue'

export interface AlertOptions {
  /** HTML, as is a `content` of text; names of people go through `escapeHtml`. */
  title?: string
  /** Read aloud in place of the title. */
  'aria-label'?: string
  /** A component's reactive `props` update the open alert. */
  content?: string | { component: Component; props?: Record<string, unknown> }
  ok?: WindowButton
  cancel?: WindowButton
  /** Handles "Ok" and closes the alert itself. */
  onOkClick?: (close: () => void, setLoading: (isLoading: boolean) => void) => unknown
  checkBeforeClose?: CloseGuard
  /** A tap beside the alert doesn't close it. */
  disableBackdropClose?: boolean
  /** True for "Ok", false for "Cancel", undefined otherwise. */
  onClosed?: (answer: unknown) => unknown
  onBeforeClosed?: (answer: unknown) => unknown
}

/** A message or a question over whatever is open. `showConfirm` waits for the answer. */
export function showAlert({
  content = '',
  onClosed = () => {},
  onBeforeClosed,
  ...props
}: AlertOptions): void {
  pushModal('alert', {
    props: { ...props, open: true },
    listeners: { closed: onClosed, beforeClosed: onBeforeClosed },
    content: typeof content === 'string' ? { html: content } : content,
  })
}

export interface ResultOptions extends Pick<
  AlertOptions,
  'checkBeforeClose' | 'onClosed' | 'onBeforeClosed'
> {
  /** From `trackPage()`, called before the request. */
  isOnPage: () => boolean
  title?: string
  content?: string
  /** The picture above the words: 'result-done', 'result-fail' … */
  icon?: string
  ok?: WindowButton
}

/**
 * Shows a result with a picture and a button. If the user has gone on to another page, a toast shows it: a window would
 * cover that page.
 */
export function showResultAlert({
  isOnPage,
  title = '',
  content = '',
  icon = 'result-done',
  ok = true,
  ...options
}: ResultOptions): void {
  if (!isOnPage()) return void showToast({ message: `<p>${title}</p><p>${content}</p>` })
  showAlert({
    ...options,
    'aria-label': plainText(title),
    content: { component: ResultAlertContent, props: { title, description: content, icon, ok } },
  })
}
