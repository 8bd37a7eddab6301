import type { CommentsWindowProps } from '@/core/modules/shared-components'
import type { Commented } from './store'

/** The portal's models by the type of the item. */
const models: Record<string, string> = {
  lesson: 'lesson/lesson',
  news: 'news/news',
  pulse: 'pulse/pulse',
  event: 'event/event',
  dialog: 'dialog/dialog',
  dialogs: 'dialog/dialog',
  community: 'community/communityContent',
  blogs: 'discuss/discuss',
  library: 'lib/library_file',
}

/** The keys of the item's comments. Its summary may lack them; after a push there is no summary. */
export function commentedItem({
  commentsData,
  articleId,
  articleType = 'lesson',
}: CommentsWindowProps) {
  return {
    model: commentsData?.model || (models[articleType] ?? articleType),
    id: commentsData?.id || articleId,
  } satisfies Commented
}
