import { watch } from 'vue'
import { useRoute } from 'vue-router'
import { useSettingsStore } from '@/core/router/settings'

/** What the address names. Another address of the same page, from a push or a link, builds it anew. */
export function usePageIds() {
  const route = useRoute()
  const { id, userId } = route.params
  watch(
    () => route.path,
    () => useSettingsStore().reloadRouterView(),
  )
  return { id: String(id), userId: String(userId) }
}
