import { computed, toRaw, watch } from 'vue'
import type { EntityTable, Id } from '@/core/store/entities'

const taken = new WeakSet<object>()

/**
 * The post of a card: one that the app knows by its `id`, or `postData`, the post itself as another
 * module's call has told it. That goes into its table once: when the card is drawn again later, the
 * table knows better how many liked it. Nothing while the post is deleted.
 */
export function useCardPost<
  Post extends { id: Id; isDeleted: boolean },
  PortalPost extends { id: Id },
>(
  table: Pick<EntityTable<Post>, 'get'>,
  card: () => { id?: Id; postData?: PortalPost },
  put: (post: PortalPost) => void,
) {
  watch(
    () => card().postData,
    (post) => {
      const raw = post && toRaw(post)
      if (!raw || taken.has(raw)) return
      taken.add(raw)
      put(raw)
    },
    { immediate: true },
  )
  return computed(() => {
    const { id, postData } = card()
    const post = table.get(postData?.id ?? id)
    return post?.isDeleted ? undefined : post
  })
}
