import { linksInterceptor } from '@/core/links/interceptor'
import { openPortalLink } from '@/core/links/portal-link'
import { fillAddress, itemPage } from '@/core/modules/item-pages'
import type { InApiHandler } from '@/core/modules/module'
import { currentPage } from '@/core/router/current'
import { openWithState } from '@/core/router/navigation-state'
import { openChanged } from '@/core/router/page-params'

/** What most taps do: open a page whose address takes values of the push, as "/lesson/:id". */
export function opensPage(address: string): InApiHandler['action'] {
  return (data) => {
    const path = fillAddress(address, data)
    if (path) openChanged(path)
  }
}

/** Follows the link in the push; one without any opens the page. */
export function opensLink(address: string): InApiHandler['action'] {
  return ({ url }) => (url ? linksInterceptor(String(url), { isNews: true }) : openChanged(address))
}

/**
 * Opens the item that a push is about, and its comments when the push names one; the portal's page
 * for items that the app has none for.
 */
export const opensItem: InApiHandler['action'] = ({ entity, commentId, url }) => {
  const item: Record<string, unknown> = { ...Object(entity) }
  const page = itemPage(String(item.type), item)
  if (page) {
    // Also on that very page, which then only opens its comments.
    const isThere = currentPage().path === page.path
    const to = { ...page, force: isThere }
    openWithState(to, { isOpenComments: Boolean(commentId) }, { replace: isThere })
  } else if (url) openPortalLink(String(url))
}
