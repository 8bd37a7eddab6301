import { watch } from 'vue'
import { useModulesStore } from '@/core/modules/modules'
import { useNetworkStore } from '@/core/offline/network'
import { useSettingsStore } from '@/core/router/settings'
import { emptyStores } from '@/core/store/lifetime'
import { language, type Language } from '@/core/texts'
import { useLocaleStore } from '@/core/texts/locale'
import { useAuthStore } from './auth'
import { useUsersStore } from './users'

/** What the portal sent is still in the former language. */
let isStale = false
/** The person has chosen the language, on a page that follows by itself. */
let isChosen = false

/**
 * Texts and dates change at once. What the portal sent in the former language is emptied and asked
 * for anew, without a network when it returns.
 */
export async function changeLanguage(code: Language): Promise<void> {
  isChosen = true
  await useLocaleStore()
    .setLocale(code)
    .finally(() => (isChosen = false))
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

/** A portal without the language of the last run speaks its own: the open page is built anew in it. */
export function followPortalLanguage(): void {
  watch(
    language,
    () => {
      if (isChosen || !useAuthStore().isSignedIn) return
      reload()
      useSettingsStore().reloadRouterView()
    },
    { flush: 'sync' },
  )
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
