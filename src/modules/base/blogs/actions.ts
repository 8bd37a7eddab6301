import { sendQuery } from '@/core/offline/send-query'
import { openAddress, trackPage } from '@/core/router/current'
import { scrollToTop } from '@/core/router/scroll'
import { useAuthStore } from '@/core/session/auth'
import { isUserHasPermission } from '@/core/session/users'
import { sameId } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { deleteWithUndo } from '@/patterns/posts/delete-post'
import type { ActionItem } from '@/ui/windows/action'
import { showConfirm } from '@/ui/windows/show-confirm'
import { showResultAlert } from '@/ui/windows/show-alert'
import { blogAuthors, blogPosts, type BlogAuthor, type BlogPost } from './post'
import { useBlogsStore } from './store'

const text = 'blogs.components.qv-blogs-actions-dropdown'

/** The menu of a post. Without an author it has none. */
export function blogActions(post: BlogPost): ActionItem[] {
  const author = blogAuthors.get(post.authorId)
  if (!author) return []
  const isOwn = sameId(useAuthStore().userId, author.id)
  const action = (title: string, icon: string, run: () => unknown): ActionItem => ({
    title: t(`${text}.${title}`),
    icon,
    onClick: run,
  })

  const posts = action(isOwn ? 'my_publications' : 'publications', 'file-document', () => {
    scrollToTop(100)
    openAddress(`/blogs/user/${author.id}`)
  })
  posts.title += ` <span style="color: var(--qv-text-faint)">${author.posts}</span>`

  if (!isOwn) {
    return [
      posts,
      author.subscribed
        ? action('unsubscribe', 'plus-box', () => void unsubscribe(author))
        : action('subscribe', 'plus-box', () => subscribe(author)),
    ]
  }
  return [
    posts,
    ...(isUserHasPermission('discuss_post')
      ? [action('edit', 'pencil', () => openAddress(`/blogs/edit/${post.id}`))]
      : []),
    post.active
      ? action('hide', 'eye-off', () => void setVisibility(post, false))
      : action('publish', 'eye', () => void setVisibility(post, true)),
    { ...action('delete', 'delete', () => void deletePost(post)), theme: 'danger-dim' },
  ]
}

/** Resolves with true if the portal has confirmed it, not if it waits for the network. */
async function setSubscribed({ id }: BlogAuthor, subscribed: boolean): Promise<boolean> {
  let isSaved = false
  const { authorSubscription } = useBlogsStore()
  await blogAuthors.change(id, { subscribed }, async () => {
    await sendQuery('set', authorSubscription, { authorId: id, isSubscribed: !subscribed })
    isSaved = true
  })
  return isSaved
}

async function subscribe(author: BlogAuthor) {
  const isOnPage = trackPage()
  if (!(await setSubscribed(author, true))) return
  showResultAlert({
    isOnPage,
    title: t(`${text}.subscribe_title`),
    content: t(`${text}.subscribe_content`),
    ok: { title: t(`${text}.button_ok`) },
  })
}

async function unsubscribe(author: BlogAuthor) {
  const isConfirmed = await showConfirm({
    title: t(`${text}.unsubscribe_title`),
    content: t(`${text}.unsubscribe_content`),
    ok: { title: t(`${text}.button_unsubscribe`), theme: 'danger-dim' },
    cancel: { title: t(`${text}.button_cancel`) },
  })
  if (isConfirmed) await setSubscribed(author, false)
}

async function changeVisibility({ id }: BlogPost, active: boolean): Promise<boolean> {
  let isSaved = false
  const { toggleItemVisibility } = useBlogsStore()
  await blogPosts.change(
    id,
    { active },
    async () => {
      const content = await sendQuery('set', toggleItemVisibility, { id, visibility: active })
      isSaved = true
      return content
    },
    (content) => ({ active: content?.active ?? active }),
  )
  return isSaved
}

async function setVisibility(post: BlogPost, active: boolean) {
  if (!(await changeVisibility(post, active))) return
  void showToast({
    id: `blogs/${post.id}`,
    message: t(`${text}.${active ? 'published' : 'hidden'}`),
    buttons: [
      { text: t(`${text}.button_undo`), handler: () => void changeVisibility(post, !active) },
    ],
  })
}

async function deletePost({ id }: BlogPost) {
  const isConfirmed = await showConfirm({
    title: t(`${text}.delete_title`),
    content: t(`${text}.delete_content`),
    ok: { title: t(`${text}.delete`), theme: 'danger-dim' },
    cancel: { title: t(`${text}.button_cancel`) },
  })
  if (!isConfirmed) return
  await deleteWithUndo({
    table: blogPosts,
    id,
    page: `/blogs/${id}`,
    feed: '/blogs',
    message: t(`${text}.deleted`),
    undoText: t(`${text}.button_undo`),
    duration: 3000,
    send: () => sendQuery('set', useBlogsStore().deleteItem, id, { isDurable: true }),
  })
}
