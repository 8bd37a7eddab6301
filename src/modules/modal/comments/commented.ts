import type { CommentsWindowProps } from '@/core/modules/shared-components'
import type { Commented } from './store'

/** How the portal files the comments, by the kind of item that the window is opened for. */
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

/** The item's own summary names its comments; where it names none, and after a push, the item does. */
export function commentedBy({
  commentsData,
  articleId,
  articleType = 'lesson',
}: CommentsWindowProps) {
  return {
    model: commentsData?.model || (models[articleType] ?? articleType),
    id: commentsData?.id || articleId,
  } satisfies Commented
}
