import { sendQuery } from '@/core/offline/send-query'
import { openAddress } from '@/core/router/current'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { deleteWithUndo } from '@/patterns/posts/delete-post'
import type { ActionItem } from '@/ui/windows/action'
import { showConfirm } from '@/ui/windows/show-confirm'
import { communityPosts, postAddress, type CommunityPost } from './community'
import { useCommunityStore } from './store'

const text = 'community.views.ModalPostActions'

/** The menu of a post that the user may change. */
export function communityPostActions(communityId: Id, post: CommunityPost): ActionItem[] {
  const page = postAddress(communityId, post)
  return [
    { title: t(`${text}.edit`), icon: 'pencil', onClick: () => openAddress(`${page}/edit`) },
    {
      title: t(`${text}.delete`),
      icon: 'trash',
      theme: 'danger-dim',
      onClick: () => void deletePost(communityId, post.id, page),
    },
  ]
}

async function deletePost(communityId: Id, postId: Id, page: string) {
  const isConfirmed = await showConfirm({
    title: t(`${text}.popupHeader`),
    content: t(`${text}.popupMessage`),
    ok: { title: t(`${text}.popupContinue`), theme: 'danger-dim' },
    cancel: { title: t(`${text}.popupLeave`) },
  })
  if (!isConfirmed) return
  await deleteWithUndo({
    table: communityPosts,
    id: postId,
    page,
    feed: `/community/${communityId}`,
    message: t(`${text}.toastMessage`),
    undoText: t(`${text}.toastEnd`),
    send: () =>
      sendQuery(
        'set',
        useCommunityStore().deleteRecord,
        { id: communityId, postId },
        { isDurable: true },
      ),
  })
}
