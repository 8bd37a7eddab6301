import { watch } from 'vue'
import { useRoute } from 'vue-router'
import { useSettingsStore } from '@/core/router/settings'
import { useAuthStore } from '@/core/session/auth'

/**
 * Whom the address means; without a name in it the person themselves. Another address builds the page
 * anew: links lead from one person's page to the next one's.
 */
export function usePageIds() {
  const route = useRoute()
  const { assessmentId, userId } = route.params
  watch(
    () => route.path,
    () => useSettingsStore().reloadRouterView(),
  )
  return {
    assessmentId: String(assessmentId),
    userId: userId === undefined ? useAuthStore().userId : String(userId),
  }
}
