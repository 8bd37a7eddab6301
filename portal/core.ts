import { portalModule, say } from './http'
import { languages, type Language } from './texts'
import { agreement, policy } from './legal'
import { moduleTitles } from './modules'

/** Calls that need no session, and the portal's own pages. */
export const core = portalModule()

core.get('/api/v1/quorvane/info', (c) => {
  const { world, origin } = c.var
  const { settings } = world
  return c.json({
    result: true,
    baseUrl: origin,
    ...(settings.oauthProvider && { OAuthProvider: settings.oauthProvider }),
    customization: {
      logo: `${origin}/picture/logo/menu.svg`,
      authLogo: `${origin}/picture/logo/sign-in.svg`,
      wallpaper: `${origin}/picture/cover/bereg.svg`,
      supportEmail: settings.supportEmail,
      authText: say(c, settings.greeting),
      ymCounter: settings.analyticsCounter,
      passwordChange: settings.passwordRecovery,
      colors: settings.colors,
      loginField: settings.loginField,
      loginFieldText: say(c, settings.loginFieldText),
    },
    passwordSettings: settings.passwordSettings,
    pdfDownloadAvailable: settings.pdfDownload,
    telegram: settings.telegramBot,
    platformTimeZone: 'Europe/Moscow',
    platformTimeZoneHours: 3,
    serverTimeZone: 'Europe/Moscow',
    serverTimeZoneHours: 3,
    locales: { langs: settings.langs, locale: settings.locale },
  })
})

core.get('/api/v1/quorvane/translations/:language', (c) => {
  const language = c.req.param('language') as Language
  if (!languages.includes(language)) return c.json({})
  return c.json({ translations: { mobile: {}, modules: moduleTitles(language) } })
})

core.get('/api/v1/mobileScripts', (c) =>
  c.json({ mobileScripts: c.var.world.settings.mobileScripts }),
)

core.get('/api/v1/user_policy', (c) => c.json({ text: say(c, policy) }))

core.get('/api/v1/user_agreement', (c) => c.json({ text: say(c, agreement) }))

core.get('/api/v1/ping', (c) => c.json({ result: true }))
