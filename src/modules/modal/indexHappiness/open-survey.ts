import { trackPage } from '@/core/router/current'
import { openWindow } from '@/ui/windows/open-window'
import { useIndexHappinessStore, type HappinessType } from './store'

export function openSurvey(type: HappinessType) {
  return openWindow(() => import('./components/ModalIndexHappiness.vue'), { type })
}

export async function openFirstSurvey() {
  const store = useIndexHappinessStore()
  const isOnPage = trackPage()
  await store.getPolls()
  if (store.firstOpen && isOnPage()) void openSurvey(store.firstOpen.type)
}
