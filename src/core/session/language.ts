import { watch } from 'vue'
import { useModulesStore } from '@/core/modules/modules'
import { useNetworkStore } from '@/core/offline/network'
import { currentRouter } from '@/core/router/current'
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

/** Something was typed or chosen since the page was opened. */
let isInUse = false

/**
 * The open page asks anew, too, once there is a network. One that is in use stays as it is, with all that
 * was typed: then it is the next one.
 */
export function catchUpWithLanguage(): void {
  if (!isStale || isInUse || useNetworkStore().isOffline) return
  isStale = false
  reload()
  useSettingsStore().reloadRouterView()
}

/** Also of a portal without the language of the last run, which speaks its own. */
export function watchLanguage(): void {
  watch(
    language,
    () => {
      if (isChosen || !useAuthStore().isSignedIn) return
      isStale = true
      catchUpWithLanguage()
    },
    { flush: 'sync' },
  )
  for (const event of ['click', 'input']) addEventListener(event, () => (isInUse = true), true)
  currentRouter().afterEach((to, from, failure) => {
    if (failure || to.path === from.path) return
    isInUse = false
    catchUpWithLanguage()
  })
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
