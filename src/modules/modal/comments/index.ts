import { openPortalLink } from '@/core/links/portal-link'
import { itemKind } from '@/core/modules/item-pages'
import { defineAppModule, type InApiHandler } from '@/core/modules/module'
import { useModulesStore } from '@/core/modules/modules'
import { hasSharedComponent } from '@/core/modules/shared-components'
import { opensItem } from '@/core/push/actions'
import { trackPage } from '@/core/router/current'

/** Opens the comments over the current page. */
const opensComments: InApiHandler['action'] = async (data, event) => {
  const { entity, commentId, url } = data
  const { type, id, recordId } = Object(entity)
  const kind = itemKind(String(type))
  const isPost = ['news', 'pulse', 'community'].includes(kind)
  // The item's page explains that the module or its comments are closed.
  const isUnavailable =
    !hasSharedComponent('comments-window') || (isPost && useModulesStore().isClosed(kind))
  if (isUnavailable) return opensItem(data, event)
  if (!isPost) {
    if (url) openPortalLink(String(url))
    return undefined
  }
  if (!commentId) return undefined
  const isOnPage = trackPage()
  const { openSharedWindow } = await import('@/ui/shared-components/shared-component')
  return (
    isOnPage() &&
    openSharedWindow('comments-window', { articleId: recordId ?? id, articleType: kind })
  )
}

export default defineAppModule({
  name: 'comments',
  access: false,
  stores: { comments: () => import('./store').then((module) => module.useCommentsStore) },
  sharedComponents: { 'comments-window': () => import('./ModalComments.vue') },
  inapi: [
    {
      event: 'comment/reply',
      example: { entity: { type: 'lesson/lesson', id: 5 }, commentId: 12 },
      action: opensItem,
    },
    {
      event: 'comment/post',
      example: { entity: { type: 'news/news', id: 5 }, commentId: 12 },
      action: opensComments,
    },
  ],
})
