import { linksInterceptor } from '@/core/links/interceptor'
import { onAppLink } from '@/core/phone/app'

/** What the phone hands to the app: links of its own scheme and addresses of the portal. */
export function followAppLinks(): void {
  onAppLink((link) => linksInterceptor(link, { isDeepLink: true }))
}

/** A link that no part of a page has followed would lead the app's own window away. */
export function keepWindow(): void {
  document.addEventListener('click', (event) => {
    const link = event.target instanceof Element && event.target.closest('a')
    if (!link || event.defaultPrevented || link.target === '_blank') return
    // A new tab of the reader's own wish.
    if (event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return
    if (!/^https?:$/.test(link.protocol)) return
    event.preventDefault()
    linksInterceptor(link.href)
  })
}
