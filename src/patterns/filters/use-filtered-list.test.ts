import { effectScope, reactive } from 'vue'
import { expect, test } from 'vitest'
import { emptyList } from '@/patterns/lists/paged'
import type { FilterFormValues } from './filter'
import { useFilteredList } from './use-filtered-list'

test('every filter shows its own list, and without one the list of the store is back', async () => {
  const all = reactive(emptyList<string>())
  const { list, applyFilters } = effectScope().run(() =>
    useFilteredList({
      list: () => all,
      empty: () => emptyList<string>(),
      load: async (_page: number, { city = 'all' }: FilterFormValues) => ({
        items: [String(city)],
        hasMore: false,
      }),
    }),
  )!
  const shown = async () => {
    await new Promise((resolve) => setTimeout(resolve))
    return list.items
  }
  expect(await shown()).toEqual(['all'])
  applyFilters({ city: 'Osh' })
  expect(await shown()).toEqual(['Osh'])
  applyFilters({ city: 'Tver' })
  expect(await shown(), 'from filter to filter').toEqual(['Tver'])
  applyFilters()
  expect(await shown()).toEqual(['all'])
  expect(all.items).toEqual(['all'])
})
