import { currentRouter, openAddress } from './current'

/** Whether the app itself has a page behind the present one. */
export function canGoBack(): boolean {
  return Boolean(currentRouter().options.history.state.back)
}

/** One page back; on the first page home, or whatever the page does there instead. */
export function goBack(atFirstPage: () => void = () => openAddress('/')): void {
  if (canGoBack()) currentRouter().back()
  else atFirstPage()
}
