import type { RouteLocationRaw } from 'vue-router'
import { isClosedLink, linksInterceptor } from '@/core/links/interceptor'
import { itemPage } from '@/core/modules/item-pages'
import { openWithState } from '@/core/router/navigation-state'
import { isClosedPage } from '@/core/router/may-open'
import type { Id } from '@/core/store/entities'
import type { DashboardComment, DashboardPost } from './api'

/** The ids of a community's post and comment are only in its address. */
const communityPost = /\/community\/community\/([^/?#]+)\/material\/([^/?#]+)(#comment-.+)?/

interface Commented {
  model: string
  target: Id
  url: string
}

/** The item's page in the app, and whether to open its comments. */
function pageOf({ model, target, url }: Commented): [RouteLocationRaw, boolean] | undefined {
  const [, id, recordId, comment] = communityPost.exec(url) ?? []
  const isCommunity = model === 'community/communityContent'
  const page = itemPage(model, isCommunity ? { id, recordId } : target)
  if (!page) return undefined
  return [page, !isCommunity || Boolean(comment)]
}

/** The page with a post's comments; undefined for kinds without a page in the app. */
export function commentsOf({ type: model, id: target, url }: DashboardPost) {
  return pageOf({ model, target, url })?.[0]
}

/** Whether the module of a post or commented item is open. Reactive. */
export function isOpen(item: DashboardComment | DashboardPost): boolean {
  const page = 'type' in item ? commentsOf(item) : pageOf(item)?.[0]
  return page ? !isClosedPage(page) : !isClosedLink(item.url)
}

/** Opens the comments of an item, in the app or on the portal. */
export function openCommented(comment: DashboardComment): void {
  const [page, isOpenComments] = pageOf(comment) ?? []
  if (page) openWithState(page, { isOpenComments })
  else linksInterceptor(comment.url)
}
