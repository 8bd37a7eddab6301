import { linksInterceptor } from '@/core/links/interceptor'
import { openPortalLink } from '@/core/links/portal-link'
import { fillAddress, itemKind, itemPage } from '@/core/modules/item-pages'
import type { InApiHandler } from '@/core/modules/module'
import { openAndRefresh } from '@/core/router/page-params'

/** Opens a page by an address with values from the push, as "/lesson/:id". */
export function opensPage(address: string): InApiHandler['action'] {
  return (data) => {
    const path = fillAddress(address, data)
    if (path) openAndRefresh(path)
  }
}

/** Opens the link in the push, or `address` if there is none. */
export function opensLink(address: string): InApiHandler['action'] {
  return ({ url }) =>
    url ? linksInterceptor(String(url), { isNews: true }) : openAndRefresh(address)
}

/** Items whose comments only the portal shows. */
const withoutComments = ['test', 'task', 'plan', 'quest', 'quiz']

/** Opens the item of the push, with its comments if the push is about one. Falls back to the portal's page. */
export const opensItem: InApiHandler['action'] = ({ entity, commentId, url }) => {
  const item: Record<string, unknown> = { ...Object(entity) }
  const type = String(item.type)
  const isOnPortal = commentId && url && withoutComments.includes(itemKind(type))
  const page = isOnPortal ? undefined : itemPage(type, item)
  if (page) openAndRefresh(page, { isOpenComments: Boolean(commentId) })
  else if (url) openPortalLink(String(url))
}
