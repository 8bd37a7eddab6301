import { openPortalLink } from '@/core/links/portal-link'
import type { InApiHandler } from '@/core/modules/module'
import { currentPage, openAddress } from '@/core/router/current'
import { openWithExtras } from '@/core/router/extras'

type Values = Record<string, unknown>

/** "/lesson/:id" with the push's values; nothing when one is missing. */
function fill(address: string, values: Values): string | undefined {
  const names = [...address.matchAll(/:(\w+)/g)].map(([, name]) => name!)
  if (names.some((name) => !values[name] && values[name] !== 0)) return undefined
  return address.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(String(values[name])))
}

/** What most taps do: open a page whose address takes values of the push, as "/lesson/:id". */
export function opensPage(address: string): InApiHandler['action'] {
  return (data) => {
    const path = fill(address, data)
    if (path) openAddress(path)
  }
}

/**
 * Opens the item that a push is about, and its comments when the push names one. `pages` knows the
 * page by the item's type; for others the portal's own is opened.
 */
export function opensItem(pages: Record<string, string>): InApiHandler['action'] {
  return ({ entity, commentId, url }) => {
    const item: Values = { ...Object(entity) }
    const page = pages[String(item.type)]
    const path = page && fill(page, item)
    if (path) {
      // Also on that very page, which then only opens its comments.
      const isThere = currentPage().path === path
      const to = { path, force: isThere }
      openWithExtras(to, { isOpenComments: Boolean(commentId) }, { replace: isThere })
    } else if (!page && url) openPortalLink(String(url))
  }
}
