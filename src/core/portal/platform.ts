import { defineStore } from 'pinia'
import { build } from '@/core/build'
import { Failure } from '@/core/failure'
import { isNative } from '@/core/phone/app'
import { currentRouter } from '@/core/router/current'
import { useLocaleStore } from '@/core/texts/locale'
import { namedAddress, portalAddress } from './address'
import { coerceTo, recordIn } from './answer'
import { fetchPortalInfo } from './info'
import type { OauthProvider, PasswordSettings, PortalCustomization, PortalInfo } from './info'
import { CanceledError, portalHttpClient } from './http'
import { useThemingStore } from './theming'

interface PortalTimezone {
  platform?: string
  platformHours?: number
  server?: string
  serverHours?: number
}

interface CheckPlatform {
  host: string
  clearCache?: boolean
}

/** The chosen portal and its settings. */
export const usePlatformStore = defineStore('platform', {
  persist: true,
  scope: 'device',
  state: () => ({
    name: '',
    oauthProvider: null as OauthProvider | null,
    /** The only host that this build may use: set by the build, or by the web address of the app. */
    hardcoredPortalName: '',
    baseUrl: '',
    telegram: null as string | null,
    passwordRecoveryAccess: true,
    passwordSettings: null as PasswordSettings | null,
    isPasswordVerificationRequired: false,
    pdfDownloadAvailable: true,
    policy: '',
    userAgreement: null as string | null,
    customScripts: null as string | null,
    timezone: {} as PortalTimezone,
    loginField: {} as { loginField?: string; loginFieldText?: string },
  }),
  getters: {
    isPdfDownloadAvailable: (state) => state.pdfDownloadAvailable,
    /** The portal's page for signing in by OAuth, which leads back to the app. */
    oauthUrl({ oauthProvider, baseUrl }): string {
      if (!oauthProvider) return ''
      const app = isNative() ? `${build.urlScheme}://` : location.origin
      const page = currentRouter().resolve({ name: 'login-oauth-result' }).fullPath
      const url = new URL(baseUrl)
      url.pathname = '/login/oauth'
      url.searchParams.append('backUrl', app + page)
      return url.href
    },
  },
  actions: {
    setHardcoredPortalName(host: string) {
      this.hardcoredPortalName = host
    },
    setCustomScripts(scripts: string | null | undefined) {
      this.customScripts = scripts || null
    },

    /** Chooses the build's fixed portal, if there is one and none is chosen yet. */
    takeFixedPortal(): boolean {
      if (!this.hardcoredPortalName || this.baseUrl) return false
      this.name = this.hardcoredPortalName
      this.baseUrl = portalAddress(this.hardcoredPortalName)
      return true
    },

    forgetPortal() {
      const { hardcoredPortalName } = this
      this.$reset()
      this.hardcoredPortalName = hardcoredPortalName
    },

    /** Loads a portal's information and chooses it. */
    async checkPlatform({ host, clearCache = false }: CheckPlatform) {
      const chosen = this.name
      const info = await fetchPortalInfo({ host, clearCache })
      if (this.name !== chosen && this.name !== host) {
        throw new CanceledError('The user has chosen another portal meanwhile')
      }
      // A host that is no portal may answer, too.
      if (host !== this.name && info.result !== true) throw new Failure('This address is no portal')
      // For portals that don't send their address.
      if (host !== this.name || !this.baseUrl) this.baseUrl = portalAddress(host)
      this.name = host
      this.applyInfo(info)
      applyTheme(info.customization ?? {})
      const locale = useLocaleStore()
      if (info.locales) await locale.setPortalLocales(info.locales)
      locale.updateTranslations({ withDelay: !clearCache, clearCache }).catch(() => {})
      return info
    },
    /** Reloads the chosen portal's information. */
    updateCorpTheme({ clearCache = false }: { clearCache?: boolean } = {}) {
      return this.checkPlatform({ host: this.name, clearCache })
    },

    applyInfo(info: PortalInfo) {
      const { passwordChange, loginField, loginFieldText } = info.customization ?? {}
      this.isPasswordVerificationRequired = info.isPasswordVerificationRequired ?? false
      const provider = recordIn(info.OAuthProvider)
      if (provider) this.oauthProvider = provider
      else if (info.activeOAuthProvider) {
        this.oauthProvider = { key: info.activeOAuthProvider, required: true }
      }
      const hasRecovery = this.passwordRecoveryAccess
      this.passwordRecoveryAccess = coerceTo(hasRecovery, passwordChange ?? hasRecovery)
      if (info.passwordSettings) this.passwordSettings = info.passwordSettings
      if (info.baseUrl) this.baseUrl = namedAddress(info.baseUrl)
      if (typeof info.telegram === 'string') this.telegram = info.telegram
      if (loginField || loginFieldText) this.loginField = { loginField, loginFieldText }
      if (typeof info.pdfDownloadAvailable === 'boolean') {
        this.pdfDownloadAvailable = info.pdfDownloadAvailable
      }
      const { platformTimeZone, platformTimeZoneHours, serverTimeZone, serverTimeZoneHours } = info
      if (platformTimeZone || serverTimeZone) {
        this.timezone = {
          platform: platformTimeZone || serverTimeZone,
          platformHours: platformTimeZoneHours || serverTimeZoneHours,
          server: serverTimeZone || platformTimeZone,
          serverHours: serverTimeZoneHours || platformTimeZoneHours,
        }
      }
    },

    async updateCustomScripts() {
      if (!this.name) return
      const { data } = await portalHttpClient.get<{ mobileScripts?: string }>(
        '/api/v1/mobileScripts',
      )
      this.setCustomScripts(data.mobileScripts)
    },
    async getUserPolicy() {
      const { data } = await portalHttpClient.get<{ text: string }>('/api/v1/user_policy')
      this.policy = data.text
    },
    async getUserAgreement() {
      const { data } = await portalHttpClient.get<{ text: string }>('/api/v1/user_agreement')
      this.userAgreement = data.text
    },
  },
})

function applyTheme(customization: PortalCustomization): void {
  const theming = useThemingStore()
  for (const field of ['logo', 'authLogo', 'wallpaper', 'authText'] as const) {
    const value = customization[field]
    if (value) theming[field] = value
  }
  theming.supportEmail = customization.supportEmail || build.supportEmail
  theming.ymCounter = customization.ymCounter || ''
  if (customization.colors) theming.setCorpColors(customization.colors)
  theming.generateCssVars()
}
