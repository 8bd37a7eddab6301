import { appModules } from '@/core/modules/registry'
import { closeInAppBrowser, openOutside } from '@/core/phone/browser'
import { usePlatformStore } from '@/core/portal/platform'
import { currentPage, currentRouter, openAddress } from '@/core/router/current'
import { forLinks } from '@/core/router/for-links'
import { isClosedPage } from '@/core/router/may-open'
import { openAndRefresh } from '@/core/router/page-params'
import { closeWindows } from '@/core/windows/close'
import { decideLink, isAppLink, isSystemLink, type LinkDecision, type LinkOptions } from './decide'
import { openPortalLink } from './portal-link'
import type { InterceptorRule } from './rules'

const getInterceptorRules = (): InterceptorRule[] =>
  appModules().flatMap(({ interceptor = [] }) => interceptor)

/** The portal may leave an address out. */
type Link = string | null | undefined

/** Tells where a link leads, without opening it. */
export function whereLinkLeads(link: Link, options: LinkOptions = {}): LinkDecision {
  const portal = usePlatformStore()
  return decideLink(link ?? '', options, { portal, page: location, rules: getInterceptorRules() })
}

/** Whether a link leads into a module that the portal has closed. Reactive. */
export function isClosedLink(link: Link): boolean {
  const decision = whereLinkLeads(link)
  return decision.way === 'page' && isClosedPage(decision.to)
}

/** The address for opening a link in a new tab: the app's own page where it has one. */
export function tabAddress(link: string): string {
  const decision = whereLinkLeads(link)
  return decision.way === 'page' ? currentRouter().resolve(forLinks(decision.to)).href : link
}

/** Adds the portal's host to an address without one, for use outside the app. */
export function completeAddress(link: string): string {
  const decision = whereLinkLeads(link, { isTargetBlank: true })
  return decision.way === 'outside' ? decision.url : link
}

/** Opens any link. For clicks on links in portal HTML use `openClickedLink`. */
export function linksInterceptor(link: string, options: LinkOptions = {}): void {
  if (!link) return
  const decision = whereLinkLeads(link, options)
  if (decision.way === 'portal') openPortalLink(decision.url)
  else if (decision.way === 'outside') openOutside(decision.url)
  else if (decision.way === 'page') {
    // Such a link may come from a page in the in-app browser, as after a sign-in by OAuth.
    if (isAppLink(link) || options.isDeepLink) closeInAppBrowser()
    closeWindows()
    const to = forLinks(decision.to)
    if (options.isNews) openAndRefresh(to)
    // Some portals send a link twice: opening the current page again would cancel the next navigation.
    else if (currentRouter().resolve(to).fullPath !== currentPage().fullPath) openAddress(to)
  }
}

/**
 * Handles a click in a block of HTML: opens the link that was clicked, if any, and returns whether there was
 * one. The browser itself opens mail and telephone links.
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
