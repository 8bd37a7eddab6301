import type { RouteLocationRaw } from 'vue-router'
import { build } from '@/core/build'
import { isPortalUrl } from '@/core/portal/address'
import { findInterceptorRule, ruleTarget, type InterceptorRule } from './rules'

export interface LinkOptions {
  /** Opens the app's own page for a portal address where there is one, not the portal's. */
  useRedirect?: boolean
  /** Opens web addresses outside the app. */
  isTargetBlank?: boolean
  /** The link came from outside the app: it may open pages of the app only. */
  isDeepLink?: boolean
  /** The link announces a change: its page is rebuilt if it is open. */
  isNews?: boolean
}

interface LinkContext {
  portal: { name: string; baseUrl: string }
  /** The browser's `location`. */
  page: { protocol: string; host: string }
  rules: readonly InterceptorRule[]
}

export type LinkDecision =
  | { way: 'page'; to: RouteLocationRaw; rule?: InterceptorRule }
  /** A page that only the portal has. It opens with the user signed in. */
  | { way: 'portal'; url: string }
  | { way: 'outside'; url: string }
  | { way: 'nowhere' }

const nowhere: LinkDecision = { way: 'nowhere' }
const appScheme = `${build.urlScheme.toLowerCase()}://`

/** Mail and telephone links, which the system opens. */
export const isSystemLink = (link: string) => /^(mailto|tel):/i.test(link)

/** Links of the app's own scheme lead to its pages: com.quorvane.veltrano:///lesson/5. */
export const isAppLink = (link: string) => link.toLowerCase().startsWith(appScheme)

/** An address without a scheme: "portal.ru/news?page=2", "почта.рф/вход". */
const bareAddress = new RegExp(
  String.raw`^(?:(?:[a-z\d](?:[a-z\d-]*[a-z\d])?\.)+[a-z]{2,}|(?:[\p{L}\d-]+\.)+[а-я]{2,}` +
    String.raw`|(?:\d{1,3}\.){3}\d{1,3}|localhost)` +
    String.raw`(?::\d+)?(?:/[\p{L}\w%.~+-]*)*(?:\?[\p{L}\w;&%.~+=-]*)?(?:#[\p{L}\w-]*)?$`,
  'iu',
)

/** Completes a link to a web address. A link without a host is on the portal. */
function resolveLink(link: string, { portal, page }: LinkContext): URL | undefined {
  const withoutSlashes = link.replace(/^\/\//, '')
  let address = `${portal.baseUrl}/${link.replace(/^\/+/, '')}`
  if (/^https?:\/\//i.test(link)) address = link
  else if (link.toLowerCase().startsWith(`${page.protocol}//`)) {
    address = `https:${link.slice(page.protocol.length)}`
  } else if (bareAddress.test(withoutSlashes)) address = `https://${withoutSlashes}`
  else if (/^[a-z][a-z\d+.-]*:/i.test(link)) return undefined

  try {
    const url = new URL(address)
    // The browser has completed a relative link with the app's own host: it means the portal's.
    if (url.host !== page.host) return url
    return new URL(portal.baseUrl + url.pathname + url.search + url.hash)
  } catch {
    return undefined
  }
}

/** Resolves ".." in a path, or the router would match another page than the browser shows. */
function normalizePath(text: string): string {
  const { pathname, search, hash } = new URL(`https://app/${text}`)
  return pathname.replace(/^\/+/, '/') + search + hash
}

/** Decides where a link leads, without opening it. */
export function decideLink(
  text: string,
  { useRedirect = true, isTargetBlank = false, isDeepLink = false }: LinkOptions,
  context: LinkContext,
): LinkDecision {
  const link = text.trim()
  if (isAppLink(link)) {
    const path = link.slice(appScheme.length)
    return path ? { way: 'page', to: normalizePath(path) } : nowhere
  }
  if (isSystemLink(link)) return isDeepLink ? nowhere : { way: 'outside', url: link }

  const url = resolveLink(link, context)
  if (!url) return nowhere
  if (isTargetBlank && !isDeepLink) return { way: 'outside', url: url.href }

  const isPortal = isPortalUrl(url, context.portal)
  if (isPortal && useRedirect) {
    const rule = findInterceptorRule(context.rules, url)
    const to = rule && ruleTarget(rule, url)
    if (to) return { way: 'page', to, rule }
  }
  if (isDeepLink) return nowhere
  return { way: isPortal ? 'portal' : 'outside', url: url.href }
}
