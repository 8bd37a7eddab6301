import { inject, onScopeDispose, provide, shallowReactive, watch, type InjectionKey } from 'vue'
import { useRoute } from 'vue-router'

type Load = () => Promise<unknown>

const pageLoads: InjectionKey<Set<Load>> = Symbol('refresh')

/**
 * For a part of a page that loads its own data: loads it again when the page is pulled down or shown
 * under another address. The first load is the part's own affair.
 */
export function onRefresh(load: Load): void {
  const loads = inject(pageLoads, undefined)
  loads?.add(load)
  onScopeDispose(() => loads?.delete(load))
}

/** The page's side: what its parts want to load again. Failures are theirs to show. */
export function usePartsToRefresh() {
  const loads = shallowReactive(new Set<Load>())
  provide(pageLoads, loads)

  const refreshParts = () => Promise.allSettled([...loads].map(async (load) => load()))

  const route = useRoute()
  const { name } = route
  watch(
    () => route.fullPath,
    () => {
      if (route.name === name) void refreshParts()
    },
  )
  return { loads, refreshParts }
}
