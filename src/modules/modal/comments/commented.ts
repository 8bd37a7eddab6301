import type { CommentsWindowProps } from '@/core/modules/offers'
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

/** The item's own summary names its comments; a push knows only the item. */
export function commentedBy({
  commentsData,
  articleId,
  articleType = 'lesson',
}: CommentsWindowProps) {
  const ownModel = models[articleType] ?? articleType
  // Dialogues may name none, or that of the lesson they belong to.
  const model = ownModel === models.dialog ? ownModel : commentsData?.model || ownModel
  return { model, id: commentsData?.id || articleId } satisfies Commented
}
