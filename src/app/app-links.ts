import { isSystemLink } from '@/core/links/decide'
import { linksInterceptor, whereLinkLeads } from '@/core/links/interceptor'
import { onAppLink } from '@/core/phone/app'
import { saveTap } from '@/core/push/saved-tap'
import { currentRouter } from '@/core/router/current'

/** Opens links that the phone passes to the app: of its own scheme and of the portal. */
export function openAppLinks(): void {
  onAppLink((link) => {
    const decision = whereLinkLeads(link, { isDeepLink: true })
    // Like a push: if the session has expired, the page opens after the next sign-in.
    const needsSession =
      decision.way === 'page' && !currentRouter().resolve(decision.to).meta.forAnon
    if (needsSession) saveTap({ url: link })
    linksInterceptor(link, { isDeepLink: true })
  })
}

/** Catches links and dropped files that no component has handled: they would replace the app. */
export function preventLeavingApp(): void {
  document.addEventListener('click', (event) => {
    const link = event.target instanceof Element && event.target.closest('a')
    const address = link && link.getAttribute('href')?.trim()
    if (!address || event.defaultPrevented || link.target === '_blank') return
    if (link.isContentEditable) return
    // The user opens a new tab.
    if (event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return
    if (isSystemLink(address)) return
    event.preventDefault()
    if (!address.startsWith('#')) linksInterceptor(address)
  })
  for (const name of ['dragover', 'drop'] as const) {
    addEventListener(name, (event) => {
      if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return
      event.preventDefault()
      event.dataTransfer.dropEffect = 'none'
    })
  }
}
