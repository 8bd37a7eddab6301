import { appModules } from '@/core/modules/registry'
import { closeInAppBrowser, openOutside } from '@/core/phone/browser'
import { usePlatformStore } from '@/core/portal/platform'
import { currentPage, currentRouter, openAddress } from '@/core/router/current'
import { forLinks } from '@/core/router/for-links'
import { isClosedPage } from '@/core/router/may-open'
import { openChanged } from '@/core/router/page-params'
import { closeWindows } from '@/core/windows/close'
import { decideLink, isAppLink, isSystemLink, type LinkDecision, type LinkOptions } from './decide'
import { openPortalLink } from './portal-link'
import type { InterceptorRule } from './rules'

/** The rules of all modules, in the order in which they are tried. */
const getInterceptorRules = (): InterceptorRule[] =>
  appModules().flatMap(({ interceptor = [] }) => interceptor)

/** What the portal names as an address, and may leave out. */
type Link = string | null | undefined

/** Tells where a link leads without going there. */
export function whereLinkLeads(link: Link, options: LinkOptions = {}): LinkDecision {
  const portal = usePlatformStore()
  return decideLink(link ?? '', options, { portal, page: location, rules: getInterceptorRules() })
}

/** Whether a link leads into a module that the portal has closed. Reactive. */
export function isClosedLink(link: Link): boolean {
  const decision = whereLinkLeads(link)
  return decision.way === 'page' && isClosedPage(decision.to)
}

/** What a link opens in a new tab: the app's own page where it has one. */
export function tabAddress(link: string): string {
  const decision = whereLinkLeads(link)
  return decision.way === 'page' ? currentRouter().resolve(forLinks(decision.to)).href : link
}

/** The portal's address as other apps need it: the portal often leaves its own name out. */
export function completeAddress(link: string): string {
  const decision = whereLinkLeads(link, { isTargetBlank: true })
  return decision.way === 'outside' ? decision.url : link
}

/** The only way out for links. `openClickedLink` takes it for those in a block. */
export function linksInterceptor(link: string, options: LinkOptions = {}): void {
  if (!link) return
  const decision = whereLinkLeads(link, options)
  if (decision.way === 'portal') openPortalLink(decision.url)
  else if (decision.way === 'outside') openOutside(decision.url)
  else if (decision.way === 'page') {
    // Such links come from pages that lie over the app: a sign-in elsewhere, a mail.
    if (isAppLink(link) || options.isDeepLink) closeInAppBrowser()
    closeWindows()
    const to = forLinks(decision.to)
    if (options.isNews) openChanged(to)
    // Opened once more, the present page would call off the next one: the portal's sign-in sends some back twice.
    else if (currentRouter().resolve(to).fullPath !== currentPage().fullPath) openAddress(to)
  }
}

/**
 * A click somewhere in a block: follows the link that it met and says whether there was one. Mail and
 * telephone take the browser's way; nothing lying under the link hears of the click.
 */
export function openClickedLink(event: Event): boolean {
  const { target, currentTarget: block } = event
  const link =
    target instanceof Element && target.closest('a[href], area[href], [js-universal-link][href]')
  if (!link || !(block instanceof Element) || !block.contains(link)) return false
  event.stopPropagation()
  const address = link.getAttribute('href') ?? ''
  if (event.defaultPrevented || isSystemLink(address.trim())) return true
  event.preventDefault()
  linksInterceptor(address)
  return true
}
