import { isClosedLink } from './interceptor'

/** Replaces links into closed modules by their text. Reactive. */
export function withoutClosedLinks(html: string): string {
  if (!html.includes('<a')) return html
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  for (const link of body.querySelectorAll('a[href]')) {
    if (isClosedLink(link.getAttribute('href')!)) link.replaceWith(...link.childNodes)
  }
  return body.innerHTML
}
