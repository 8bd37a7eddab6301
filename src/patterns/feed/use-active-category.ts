import { computed, type WritableComputedRef } from 'vue'
import type { RouteLocationRaw } from 'vue-router'
import { openAddress } from '@/core/router/current'

type Id = string | number

interface ActiveCategoryOptions<Category extends { id: Id }> {
  categories: () => readonly Category[]
  /** The category that the address names. */
  asked: () => unknown
  /** The address of a category. */
  addressOf: (category: Category) => RouteLocationRaw
}

/**
 * The chosen category lives in the address: a link opens it, "back" leaves the page as a whole. An
 * address that names none of them means the first.
 */
export function useActiveCategory<Category extends { id: Id }>({
  categories,
  asked,
  addressOf,
}: ActiveCategoryOptions<Category>): WritableComputedRef<Category['id'] | undefined> {
  const find = (id: unknown) => categories().find((category) => String(category.id) === String(id))
  return computed({
    get: () => (find(asked()) ?? categories()[0])?.id,
    set: (id) => {
      const category = find(id)
      if (category) openAddress(addressOf(category), { replace: true })
    },
  })
}
