import { computed, reactive, ref } from 'vue'
import type { FilterFormValues } from '@/patterns/filters/filter'
import { usePagedList } from '@/patterns/lists/use-paged-list'
import type { MemberPage } from './store'
import { emptyMembers, type MemberList } from './team'

interface MembersOptions {
  /** As the store keeps them, without a filter. */
  list: () => MemberList
  load: (page: number, filter: FilterFormValues) => Promise<MemberPage>
}

/** People of a team, whom a filter may narrow down: every filter has a list of its own. */
export function useMembers({ list, load }: MembersOptions) {
  const filter = ref<FilterFormValues>({})
  const filtered = computed(() =>
    Object.keys(filter.value).length > 0 ? reactive(emptyMembers()) : undefined,
  )
  const shown = computed(() => filtered.value ?? list())

  const members = usePagedList({
    list: shown,
    async load(page) {
      const asked = shown.value
      const answer = await load(page, filter.value)
      asked.total = answer.total
      return answer
    },
  })
  // Whoever comes back finds the list at once and fresh; a long one stays as far as it was read.
  if (shown.value.page === 1) void members.refresh()

  function applyFilters(values: FilterFormValues) {
    filter.value = values
    if (!filtered.value) void members.refresh()
  }

  return {
    members,
    isFiltered: computed(() => filtered.value !== undefined),
    total: computed(() => shown.value.total),
    applyFilters,
  }
}
