import { useModulesStore } from '@/core/modules/modules'
import { useNetworkStore } from '@/core/offline/network'
import { useSettingsStore } from '@/core/router/settings'
import { emptyStores } from '@/core/store/lifetime'
import type { Language } from '@/core/texts'
import { useLocaleStore } from '@/core/texts/locale'
import { useAuthStore } from './auth'
import { useUsersStore } from './users'

/** What the portal sent is still in the former language. */
let isStale = false

/**
 * Texts and dates change at once. What the portal sent in the former language is emptied and asked
 * for anew, without a network when it returns.
 */
export async function changeLanguage(code: Language): Promise<void> {
  await useLocaleStore().setLocale(code)
  isStale = useNetworkStore().isOffline
  if (!isStale) reload()
}

/** The network is back: the page that is open by now asks anew, too. */
export function catchUpWithLanguage(): void {
  if (!isStale) return
  isStale = false
  reload()
  useSettingsStore().reloadRouterView()
}

function reload(): void {
  const loads: Promise<unknown>[] = [useLocaleStore().updateTranslations({ clearCache: true })]
  const { isSignedIn, userId } = useAuthStore()
  if (isSignedIn) {
    emptyStores('language')
    const users = useUsersStore()
    loads.push(useModulesStore().getModules(), users.getAvatar(), users.getUserDataById(userId))
  }
  for (const load of loads) load.catch(() => {})
}
