import type { Component } from 'vue'
import { plainText } from '@/core/html/text'
import { pushModal } from '@/core/windows/stack'
import type { WindowButton } from './button'
import type { CloseGuard } from './modal'
import ResultAlertContent from './ResultAlertContent.vue'

export interface AlertOptions {
  /** HTML, as is a `content` of text; names of people go through `escapeHtml`. */
  title?: string
  /** Read aloud in place of the title. */
  'aria-label'?: string
  /** A component's properties stay the caller's: what changes in a reactive record shows. */
  content?: string | { component: Component; props?: Record<string, unknown> }
  ok?: WindowButton
  cancel?: WindowButton
  /** In place of closing with true: closes the alert itself, when it likes. */
  onOkClick?: (close: () => void, setLoading: (isLoading: boolean) => void) => unknown
  checkBeforeClose?: CloseGuard
  /** True after "Ok", false after "Cancel", nothing after any other way of closing. */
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
  title?: string
  content?: string
  /** The picture above the words: 'result-done', 'result-fail' … */
  icon?: string
  ok?: WindowButton
}

/** Tells how something ended: a picture, a few words and "great". */
export function showResultAlert({
  title = '',
  content = '',
  icon = 'result-done',
  ok = true,
  ...options
}: ResultOptions): void {
  showAlert({
    ...options,
    'aria-label': plainText(title),
    content: { component: ResultAlertContent, props: { title, description: content, icon, ok } },
  })
}
