import { toRaw, watch } from 'vue'

const taken = new WeakSet<object>()

/**
 * For a card that is given a whole post, as another module's call has told it: the post goes into its
 * table once. When the card is drawn again later, the table knows better how many liked it.
 */
export function takePostOnce<Post extends object>(
  told: () => Post | undefined,
  put: (post: Post) => void,
): void {
  watch(
    told,
    (post) => {
      const raw = post && toRaw(post)
      if (!raw || taken.has(raw)) return
      taken.add(raw)
      put(raw)
    },
    { immediate: true },
  )
}
