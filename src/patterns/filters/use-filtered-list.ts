import { computed, ref, shallowReactive } from 'vue'
import type { ListItem, Page, Paged } from '@/patterns/lists/paged'
import { usePagedList } from '@/patterns/lists/use-paged-list'
import type { FilterFormValues } from './filter'

interface FilteredListOptions<Item extends ListItem, List extends Paged<Item>> {
  /** As the store keeps it, without a filter. */
  list: () => List
  /** What the list of a filter begins with. */
  empty: () => List
  load: (page: number, filter: FilterFormValues, list: List) => Promise<Page<Item>>
}

/**
 * A list that `QvFilter` narrows down. Every filter has a list of its own, so that no late answer gets
 * into another.
 */
export function useFilteredList<Item extends ListItem, List extends Paged<Item>>({
  list: unfiltered,
  empty,
  load,
}: FilteredListOptions<Item, List>) {
  const filter = ref<FilterFormValues>({})
  const filtered = computed(() =>
    Object.keys(filter.value).length > 0 ? shallowReactive(empty()) : undefined,
  )
  const shown = computed(() => filtered.value ?? unfiltered())

  const list = usePagedList<Item>({
    list: shown,
    load: (page) => load(page, filter.value, shown.value),
  })

  function applyFilters(values: FilterFormValues = {}) {
    filter.value = values
    if (!filtered.value) void list.refresh()
  }

  return { list, shown, isFiltered: computed(() => filtered.value !== undefined), applyFilters }
}
