import { watch } from 'vue'
import { useModulesStore } from '@/core/modules/modules'
import { useNetworkStore } from '@/core/offline/network'
import { currentRouter } from '@/core/router/current'
import { useSettingsStore } from '@/core/router/settings'
import { emptyStores, isStoreInUse } from '@/core/store/lifetime'
import { clearPersisted } from '@/core/store/persistence'
import { language, type Language } from '@/core/texts'
import { useLocaleStore } from '@/core/texts/locale'
import { useAuthStore } from './auth'
import { useUsersStore } from './users'

/** The data in the stores is still in the former language. */
let isStale = false
/** `changeLanguage` runs: it reloads the data itself. */
let isChanging = false

/** Changes texts and dates at once, and reloads the portal's data, without a network once it returns. */
export async function changeLanguage(code: Language): Promise<void> {
  isChanging = true
  await useLocaleStore()
    .setLocale(code)
    .finally(() => (isChanging = false))
  isStale = useNetworkStore().isOffline
  if (!isStale) reload()
}

/** The user has tapped or typed on the open page. */
let isInUse = false

/** Reloads stale data and rebuilds the page. A page in use isn't rebuilt: the next navigation does it. */
export function applyChangedLanguage(): void {
  if (!isStale || isInUse || useNetworkStore().isOffline) return
  isStale = false
  reload()
  useSettingsStore().reloadRouterView()
}

/** The language may also change without `changeLanguage`: the portal may not support the user's. */
export function watchLanguage(): void {
  watch(
    language,
    () => {
      if (isChanging || !useAuthStore().isSignedIn) return
      isStale = true
      applyChangedLanguage()
    },
    { flush: 'sync' },
  )
  for (const event of ['click', 'input']) addEventListener(event, () => (isInUse = true), true)
  currentRouter().afterEach((to, from, failure) => {
    if (failure || to.path === from.path) return
    isInUse = false
    applyChangedLanguage()
  })
}

function reload(): void {
  const loads: Promise<unknown>[] = [useLocaleStore().updateTranslations({ clearCache: true })]
  const { isSignedIn, userId } = useAuthStore()
  if (isSignedIn) {
    emptyStores('language')
    clearPersisted(isStoreInUse)
    const users = useUsersStore()
    loads.push(useModulesStore().getModules(), users.getAvatar(), users.getUserDataById(userId))
  }
  for (const load of loads) load.catch(() => {})
}
