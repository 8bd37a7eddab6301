import type { RouteLocationRaw } from 'vue-router'
import { linksInterceptor } from '@/core/links/interceptor'
import { currentRouter } from '@/core/router/current'
import { openWithExtras } from '@/core/router/extras'
import type { Id } from '@/core/store/entities'
import type { DashboardComment, DashboardPost } from './api'

const pages: Record<string, string> = {
  'dialog/dialog': 'full-dialog',
  'lesson/lesson': 'full-lesson',
  'pulse/pulse': 'full-pulse',
  'event/event': 'full-event',
  'news/news': 'full-news',
  'lib/library_file': 'library-page',
}

/** A community's post tells its ids, and whether a comment is meant, only in its address. */
const communityPost = /\/community\/community\/([^/?#]+)\/material\/([^/?#]+)(#comment-.+)?/

interface Commented {
  model: string
  target: Id
  url: string
}

/** The item's page in the app, and whether its comments are meant. */
function pageOf({ model, target, url }: Commented): [RouteLocationRaw, boolean] | undefined {
  const name = model === 'community/communityContent' ? 'post-community' : pages[model]
  if (!name || !currentRouter().hasRoute(name)) return undefined
  if (name !== 'post-community') return [{ name, params: { id: String(target) } }, true]
  const [, communityId, communityContentId, comment] = communityPost.exec(url) ?? []
  if (!communityId || !communityContentId) return undefined
  return [{ name, params: { communityId, communityContentId, type: 'record' } }, Boolean(comment)]
}

/** Where the comments of a post stand; nowhere in the app for kinds without a page here. */
export function commentsOf({ type: model, id: target, url }: DashboardPost) {
  return pageOf({ model, target, url })?.[0]
}

/** Opens what was commented, with its comments; kinds without a page here open on the portal. */
export function openCommented(comment: DashboardComment): void {
  const [page, isOpenComments] = pageOf(comment) ?? []
  if (page) openWithExtras(page, { isOpenComments })
  else linksInterceptor(comment.url)
}
