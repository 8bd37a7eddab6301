import type { RouteLocationRaw } from 'vue-router'
import { build } from '@/core/build'
import { isPortalUrl } from '@/core/portal/address'
import { findInterceptorRule, ruleTarget, type InterceptorRule } from './rules'

export interface LinkOptions {
  /** Look for a page of the app; without it a portal address opens the portal's own page. */
  useRedirect?: boolean
  /** Open web addresses outside the app, as they are. */
  isTargetBlank?: boolean
  /** The link came from outside: it may lead to a page of the app and nowhere else. */
  isDeepLink?: boolean
  /** It tells of a change: whoever is there already gets the page anew. */
  isNews?: boolean
}

/** What a decision stands on besides the link itself. */
interface LinkSurroundings {
  portal: { name: string; baseUrl: string }
  /** Where the app's own pages are served from: the browser's `location`. */
  page: { protocol: string; host: string }
  rules: readonly InterceptorRule[]
}

export type LinkDecision =
  | { way: 'page'; to: RouteLocationRaw; rule?: InterceptorRule }
  /** A page of the portal that the app has none for; the user is signed in there. */
  | { way: 'portal'; url: string }
  | { way: 'outside'; url: string }
  | { way: 'nowhere' }

const nowhere: LinkDecision = { way: 'nowhere' }
const appScheme = `${build.urlScheme.toLowerCase()}://`

/** Mail and telephone: the system's business. */
export const isSystemLink = (link: string) => /^(mailto|tel):/i.test(link)

/** Links of the app's own scheme lead to its pages: com.quorvane.veltrano:///lesson/5. */
export const isAppLink = (link: string) => link.toLowerCase().startsWith(appScheme)

/** "portal.ru/news?page=2": an address although it has no scheme. */
const bareAddress = new RegExp(
  String.raw`^(?:(?:[a-z\d](?:[a-z\d-]*[a-z\d])?\.)+[a-z]{2,}|(?:\d{1,3}\.){3}\d{1,3}|localhost)` +
    String.raw`(?::\d+)?(?:/[\w%.~+-]*)*(?:\?[\w;&%.~+=-]*)?(?:#[\w-]*)?$`,
  'i',
)

/** The link as an address of the web. Whatever names no host is a page of the portal. */
function resolveLink(link: string, { portal, page }: LinkSurroundings): URL | undefined {
  const withoutSlashes = link.replace(/^\/\//, '')
  let address = `${portal.baseUrl}/${link.replace(/^\/+/, '')}`
  if (/^https?:\/\//i.test(link)) address = link
  else if (link.toLowerCase().startsWith(`${page.protocol}//`)) {
    address = `https:${link.slice(page.protocol.length)}`
  } else if (bareAddress.test(withoutSlashes)) address = `https://${withoutSlashes}`
  else if (/^[a-z][a-z\d+.-]*:/i.test(link)) return undefined

  try {
    const url = new URL(address)
    // A link that the browser has read as one of the app's own pages means the portal's.
    if (url.host !== page.host) return url
    return new URL(portal.baseUrl + url.pathname + url.search + url.hash)
  } catch {
    return undefined
  }
}

/** Steps up and down are taken at once: the browser would, after the router has found another page. */
function readPath(text: string): string {
  const { pathname, search, hash } = new URL(`https://app/${text}`)
  return pathname.replace(/^\/+/, '/') + search + hash
}

/** Where a link leads. Opening it is another matter. */
export function decideLink(
  text: string,
  { useRedirect = true, isTargetBlank = false, isDeepLink = false }: LinkOptions,
  surroundings: LinkSurroundings,
): LinkDecision {
  const link = text.trim()
  if (isAppLink(link)) {
    const path = link.slice(appScheme.length)
    return path ? { way: 'page', to: readPath(path) } : nowhere
  }
  if (isSystemLink(link)) return isDeepLink ? nowhere : { way: 'outside', url: link }

  const url = resolveLink(link, surroundings)
  if (!url) return nowhere
  if (isTargetBlank && !isDeepLink) return { way: 'outside', url: url.href }

  const isPortal = isPortalUrl(url, surroundings.portal)
  if (isPortal && useRedirect) {
    const rule = findInterceptorRule(surroundings.rules, url)
    const to = rule && ruleTarget(rule, url)
    if (to) return { way: 'page', to, rule }
  }
  if (isDeepLink) return nowhere
  return { way: isPortal ? 'portal' : 'outside', url: url.href }
}
