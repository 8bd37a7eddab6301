import { inject, onScopeDispose, provide, shallowReactive, watch, type InjectionKey } from 'vue'
import { useRoute } from 'vue-router'

type Load = () => Promise<unknown>

const pageLoads: InjectionKey<Set<Load>> = Symbol('refresh')

/**
 * For a part of a page with its own data: loads it again when the page is pulled down or its address
 * changes. The part does the first load itself.
 */
export function onRefresh(load: Load): void {
  const loads = inject(pageLoads, undefined)
  loads?.add(load)
  onScopeDispose(() => loads?.delete(load))
}

/** For the page: reloads its parts. They show their failures themselves. */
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
