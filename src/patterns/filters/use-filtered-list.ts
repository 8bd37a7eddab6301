import { computed, ref, shallowReactive } from 'vue'
import type { ListItem, Page, Paged } from '@/patterns/lists/paged'
import { usePagedList } from '@/patterns/lists/use-paged-list'
import { isFiltering, type FilterFormValues } from './filter'

interface FilteredListOptions<Item extends ListItem, List extends Paged<Item>> {
  /** The unfiltered list, from the store. */
  list: () => List
  /** Creates the list for a filter. */
  empty: () => List
  load: (page: number, filter: FilterFormValues, list: List) => Promise<Page<Item>>
  /** See `usePagedList`. */
  isInWindow?: boolean
}

/**
 * A list with a `QvFilter`. Each filter gets a list of its own, so a late answer can't get into another
 * one.
 */
export function useFilteredList<Item extends ListItem, List extends Paged<Item>>({
  list: unfiltered,
  empty,
  load,
  isInWindow,
}: FilteredListOptions<Item, List>) {
  const filter = ref<FilterFormValues>({})
  const filtered = computed(() =>
    isFiltering(filter.value) ? shallowReactive(empty()) : undefined,
  )
  const shown = computed(() => filtered.value ?? unfiltered())

  const list = usePagedList<Item>({
    list: shown,
    load: (page) => load(page, filter.value, shown.value),
    isInWindow,
  })

  function applyFilters(values: FilterFormValues = {}) {
    filter.value = values
    if (!filtered.value) void list.refresh()
  }

  return { list, shown, isFiltered: computed(() => filtered.value !== undefined), applyFilters }
}
