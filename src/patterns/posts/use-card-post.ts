import { computed, toRaw, watch } from 'vue'
import type { EntityTable, Id } from '@/core/store/entities'

const stored = new WeakSet<object>()

/**
 * The post of a card: by its `id`, or `postData` from another module's answer. That is put into the table
 * once only, as the table may be newer when the card is drawn again. Undefined for a deleted post.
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
      if (!raw || stored.has(raw)) return
      stored.add(raw)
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
