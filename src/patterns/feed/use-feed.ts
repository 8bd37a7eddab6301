import { computed, watch } from 'vue'
import { useRoute, type RouteLocationRaw } from 'vue-router'
import { openAddress } from '@/core/router/current'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'

interface FeedOptions<Category> {
  /** As the store has them. */
  categories: () => readonly Category[]
  /** Text key for the title of the first one, where that holds all. */
  all?: string
  /** The category that the address names: its parameter `id`, unless the page has another. */
  fromAddress?: () => unknown
  addressOf?: (category: Category) => RouteLocationRaw
  /** The address names the category in view, also when it asked for none or for an unknown one. */
  isNamed?: boolean
}

/**
 * The tabs of a feed. The chosen one lives in the address: a link opens it, "back" leaves the page as
 * a whole. An address that names none of them means the first.
 */
export function useFeed<Category extends { id: Id; title: string }>({
  categories: listed,
  all,
  fromAddress,
  addressOf = ({ id }) => ({ params: { id: String(id) } }),
  isNamed,
}: FeedOptions<Category>) {
  const route = useRoute()
  const requestedId = fromAddress ?? (() => route.params.id)
  const categories = computed(() =>
    listed().map((category, i) => (all && i === 0 ? { ...category, title: t(all) } : category)),
  )
  const find = (id: unknown) => categories.value.find((one) => String(one.id) === String(id))
  const activeId = computed<Category['id'] | undefined>({
    get: () => (find(requestedId()) ?? categories.value[0])?.id,
    set: (id) => {
      const category = find(id)
      if (category) openAddress(addressOf(category), { replace: true })
    },
  })
  if (isNamed) {
    const name = (id: typeof activeId.value) => {
      if (String(id) !== String(requestedId())) activeId.value = id
    }
    watch(activeId, name, { immediate: true })
  }
  return { categories, activeId }
}
