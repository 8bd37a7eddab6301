import { computed } from 'vue'
import type { FilterFormValues } from '@/patterns/filters/filter'
import { useFilteredList } from '@/patterns/filters/use-filtered-list'
import type { MemberPage } from './store'
import { emptyMembers, type MemberList } from './team'

interface MembersOptions {
  /** The store's list without a filter. */
  list: () => MemberList
  load: (page: number, filter: FilterFormValues) => Promise<MemberPage>
  /** See `usePagedList`. */
  isInWindow?: boolean
}

/** A list of members with a filter. */
export function useMembers({ list, load, isInWindow }: MembersOptions) {
  const {
    list: members,
    shown,
    ...filter
  } = useFilteredList({
    list,
    empty: emptyMembers,
    isInWindow,
    async load(page, values, requestedList: MemberList) {
      const answer = await load(page, values)
      requestedList.total = answer.total
      return answer
    },
  })
  return { members, total: computed(() => shown.value.total), ...filter }
}
