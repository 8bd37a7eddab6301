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
let wanted: Language = fallbackLanguage
/** The person's language, while the portal lacks it and the app speaks another one. */
let replaced: Language | undefined

interface Fetch {
  /** Leaves the network to the page first. */
  withDelay?: boolean
  /** Fetches whatever the time of the last fetch. */
  clearCache?: boolean
}

/** The language of the app, and those that the portal allows. */
export const useLocaleStore = defineStore('locale', {
  persist: true,
  scope: 'device',
  state: () => ({
    locale: fallbackLanguage as Language,
    langs: [...languages] as Language[],
  }),
  actions: {
    /** Changes every visible text, the dates and the language of requests at once. */
    async setLocale(code: Language) {
      wanted = code
      replaced = undefined
      await loadLanguage(code)
      // Another language was chosen while this one's texts were on their way.
      if (wanted !== code) return
      language.value = code
      this.locale = code
      writeEntry(storedLanguage, () => code)
    },

    /** The portal's languages; when the chosen one isn't among them, the portal's default holds. */
    async setPortalLocales({ langs, locale }: { langs: string[]; locale: string }) {
      const supported = toArray(langs).filter(isLanguage)
      if (supported.length === 0) return
      this.langs = supported
      const spoken = this.locale
      if (supported.includes(spoken)) return
      await this.setLocale(isLanguage(locale) ? locale : supported[0]!)
      replaced = spoken
    },

    /** Every language is open again, in the app's own words. */
    forgetPortal() {
      this.langs = [...languages]
      lastFetch = 0
      forgetPortalTexts()
      writeEntry(storedWords, () => '')
      if (replaced) this.setLocale(replaced).catch(() => {})
    },

    /** Brings the portal's own words, at most every five minutes. */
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
          // Words that it has taken back are the app's own again.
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

/** The portal's names for things, which would else come seconds after the first page. */
function restoreWords(): void {
  const stored = readEntry(storedWords)
  if (!stored) return
  const { code, tree } = JSON.parse(stored) as { code: Language; tree: TextTree }
  if (code === language.value) setTexts(code, 'portal', tree)
}

/** The language of the last run, before anything is shown. */
export async function restoreLanguage(): Promise<void> {
  const locale = useLocaleStore()
  try {
    const stored = readEntry(storedLanguage)
    await locale.setLocale(isLanguage(stored) ? stored : locale.locale)
    restoreWords()
  } catch {
    // The texts didn't come, or the storage is forbidden: this run speaks the default.
  }
}
