import { computed, watch } from 'vue'
import { useRoute, type RouteLocationRaw } from 'vue-router'
import { openAddress } from '@/core/router/current'
import { useIsStaying } from '@/core/router/is-mounted'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'

interface FeedOptions<Category> {
  /** From the store. */
  categories: () => readonly Category[]
  /** Text key for the title of the first category, if that one contains all items. */
  all?: string
  /** Reads the id of the active category from the address; by default the parameter `id`. */
  fromAddress?: () => unknown
  addressOf?: (category: Category) => RouteLocationRaw
  /** An address that names no category, or an unknown one, is replaced by that of the first. */
  updatesAddress?: boolean
}

/**
 * The tabs of a feed. The address names the active one, so that links can open it; "back" leaves the page.
 * The first one is active until the portal has listed the category that the address names.
 */
export function useFeed<Category extends { id: Id; title: string }>({
  categories: listed,
  all,
  fromAddress,
  addressOf = ({ id }) => ({ params: { id: String(id) } }),
  updatesAddress,
}: FeedOptions<Category>) {
  const route = useRoute()
  const requestedId = fromAddress ?? (() => route.params.id)
  const categories = computed(() =>
    listed().map((category, i) => (all && i === 0 ? { ...category, title: t(all) } : category)),
  )
  const find = (id: unknown) =>
    categories.value.find((category) => String(category.id) === String(id))
  const activeId = computed<Category['id'] | undefined>({
    get: () => (find(requestedId()) ?? categories.value[0])?.id,
    set: (id) => {
      const category = find(id)
      if (category) openAddress(addressOf(category), { replace: true })
    },
  })
  if (updatesAddress) {
    const isStaying = useIsStaying()
    const updateAddress = async (id: typeof activeId.value) => {
      if (String(id) !== String(requestedId()) && (await isStaying())) activeId.value = id
    }
    watch(activeId, updateAddress, { immediate: true })
  }
  return { categories, activeId }
}
