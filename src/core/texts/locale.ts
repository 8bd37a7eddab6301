import { defineStore } from 'pinia'
import { elapsedSince } from '@/core/elapsed'
import { useNetworkStore } from '@/core/offline/network'
import { OfflineError } from '@/core/offline/offline-error'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { readEntry, writeEntry } from '@/core/store/local-table'
import { fallbackLanguage, isLanguage, language, languages, type Language } from './language'
import type { PortalTexts } from './portal-texts'
import type { TextTree } from './tree'
import { forgetPortalTexts, loadLanguage, setTexts, t } from './texts'

const storedLanguage = 'locale'
const storedWords = 'portal-words'
const fetchEvery = 300_000
let lastFetch = 0
let chosen: Language = fallbackLanguage
/** The user's language while the portal doesn't support it. */
let replaced: Language | undefined

interface Fetch {
  /** Waits two seconds, as the page needs the network first. */
  withDelay?: boolean
  /** Fetches even if the last fetch was less than five minutes ago. */
  clearCache?: boolean
}

/** The language of the app, and those that the portal supports. */
export const useLocaleStore = defineStore('locale', {
  persist: true,
  scope: 'device',
  state: () => ({
    locale: fallbackLanguage as Language,
    langs: [...languages] as Language[],
  }),
  actions: {
    /** Changes the language of texts, dates and requests. */
    async setLocale(code: Language) {
      chosen = code
      replaced = undefined
      // Another language may be chosen while this one is loading: then a failure doesn't matter either.
      await loadLanguage(code).catch((error) => {
        if (chosen === code) throw error
      })
      if (chosen !== code) return
      language.value = code
      this.locale = code
      writeEntry(storedLanguage, () => code)
    },

    /** Changes to the portal's default language if it doesn't support the current one. */
    async setPortalLocales({ langs, locale }: { langs: string[]; locale: string }) {
      const supported = toArray(langs).filter(isLanguage)
      if (supported.length === 0) return
      this.langs = supported
      const former = this.locale
      if (supported.includes(former)) return
      await this.setLocale(isLanguage(locale) ? locale : supported[0]!)
      replaced = former
    },

    /** Restores all languages, the app's own texts and the user's language. */
    forgetPortal() {
      this.langs = [...languages]
      lastFetch = 0
      forgetPortalTexts()
      writeEntry(storedWords, () => '')
      if (replaced) this.setLocale(replaced).catch(() => {})
    },

    /** Loads the portal's own texts, at most every five minutes. */
    async updateTranslations({ withDelay = false, clearCache = false }: Fetch = {}) {
      if (useNetworkStore().isOffline) {
        throw new OfflineError(t('services.sendQuery.error_message_get'), false)
      }
      if (!clearCache && elapsedSince(lastFetch) < fetchEvery) return
      lastFetch = Date.now()
      if (withDelay) await new Promise((resolve) => setTimeout(resolve, 2000))
      const code = language.value
      try {
        const { data } = await portalHttpClient.get<{ translations?: PortalTexts }>(
          portalPath`/api/v1/quorvane/translations/${code}`,
        )
        if (data.translations) {
          const { portalTextTree } = await import('./portal-texts')
          const tree = portalTextTree(data.translations)
          setTexts(code, 'portal', tree)
          writeEntry(storedWords, () => JSON.stringify({ code, tree }))
        }
      } catch {
        lastFetch = 0
      }
    },
  },
})

/** Restores the portal's texts of the last run, which would otherwise come seconds after the first page. */
function restoreWords(): void {
  const stored = readEntry(storedWords)
  if (!stored) return
  const { code, tree } = JSON.parse(stored) as { code: Language; tree: TextTree }
  if (code === language.value) setTexts(code, 'portal', tree)
}

/** Restores the language of the last run. Call it before the app is mounted. */
export async function restoreLanguage(): Promise<void> {
  const locale = useLocaleStore()
  try {
    const stored = readEntry(storedLanguage)
    await locale.setLocale(isLanguage(stored) ? stored : locale.locale)
    restoreWords()
  } catch {
    // The texts didn't load, or the browser forbids the storage: use the default language.
  }
}
