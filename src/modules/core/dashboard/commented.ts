import type { RouteLocationRaw } from 'vue-router'
import { linksInterceptor } from '@/core/links/interceptor'
import { currentRouter } from '@/core/router/current'
import { openWithExtras } from '@/core/router/extras'
import type { DashboardComment } from './api'

declare module '@/core/router/extras' {
  interface NavigationExtras {
    /** The page opens with its comments. */
    isOpenComments?: boolean
  }
}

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

function pageOf({ model, target, url }: DashboardComment): [RouteLocationRaw, boolean] | undefined {
  if (model === 'community/communityContent') {
    const [, communityId, communityContentId, comment] = communityPost.exec(url) ?? []
    if (!communityId || !communityContentId) return undefined
    const params = { communityId, communityContentId, type: 'record' }
    return [{ name: 'post-community', params }, Boolean(comment)]
  }
  const name = pages[model]
  return name ? [{ name, params: { id: String(target) } }, true] : undefined
}

/** Opens what was commented, with its comments; kinds without a page here open on the portal. */
export function openCommented(comment: DashboardComment): void {
  const [page, isOpenComments] = pageOf(comment) ?? []
  const name = (page as { name?: string } | undefined)?.name
  if (page && name && currentRouter().hasRoute(name)) openWithExtras(page, { isOpenComments })
  else linksInterceptor(comment.url)
}
