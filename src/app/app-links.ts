import { isSystemLink } from '@/core/links/decide'
import { linksInterceptor, whereLinkLeads } from '@/core/links/interceptor'
import { onAppLink } from '@/core/phone/app'
import { noteTap } from '@/core/push/late-tap'
import { currentRouter } from '@/core/router/current'

/** What the phone hands to the app: links of its own scheme and addresses of the portal. */
export function openAppLinks(): void {
  onAppLink((link) => {
    const decision = whereLinkLeads(link, { isDeepLink: true })
    // As with a notification, somebody whose session is over gets there after signing in again.
    const needsSession =
      decision.way === 'page' && !currentRouter().resolve(decision.to).meta.forAnon
    if (needsSession) noteTap({ url: link })
    linksInterceptor(link, { isDeepLink: true })
  })
}

/** A link that no part of a page has followed would lead the app's own window away. */
export function keepWindow(): void {
  document.addEventListener('click', (event) => {
    const link = event.target instanceof Element && event.target.closest('a')
    const address = link && link.getAttribute('href')?.trim()
    if (!address || event.defaultPrevented || link.target === '_blank') return
    if (link.isContentEditable) return
    // A new tab of the reader's own wish.
    if (event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return
    if (isSystemLink(address)) return
    event.preventDefault()
    if (!address.startsWith('#')) linksInterceptor(address)
  })
  // A file that was dropped beside its place, too: the browser opens it.
  for (const name of ['dragover', 'drop'] as const) {
    addEventListener(name, (event) => {
      if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return
      event.preventDefault()
      event.dataTransfer.dropEffect = 'none'
    })
  }
}
