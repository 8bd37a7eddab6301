/**
 * The settings of the build, explained in `.env`. Read each by its full name: `import.meta.env` as a whole
 * would put all variables of the building machine into the app.
 */

interface CustomerPortal {
  name: string
  title: string
  /** Host of the portal's server. */
  api: string
  /** Hosts that serve this portal's web build. */
  domains: string[]
}

/** A portal for tests, with accounts. Release builds have none. */
export interface TestPortal {
  title: string
  /** Its host. */
  platform: string
  users: { name: string; email: string; password: string }[]
}

function list(text: string | undefined): string[] {
  return (text ?? '')
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean)
}

function json<T>(name: string, text: string | undefined, fallback: T): T {
  if (!text) return fallback
  try {
    return JSON.parse(text) as T
  } catch {
    throw new Error(`The build setting ${name} is no valid JSON`)
  }
}

export const build = {
  version: __APP_VERSION__,
  portalHost: import.meta.env.VITE_PORTAL_HOST ?? '',
  urlScheme: import.meta.env.VITE_URL_SCHEME || 'com.quorvane.veltrano',
  trustedAccounts: list(import.meta.env.VITE_TRUSTED_ACCOUNTS),
  supportEmail: import.meta.env.VITE_SUPPORT_EMAIL ?? '',
  examplePortal: import.meta.env.VITE_EXAMPLE_PORTAL ?? '',
  customerPortals: json<CustomerPortal[]>(
    'VITE_CUSTOMER_PORTALS',
    import.meta.env.VITE_CUSTOMER_PORTALS,
    [],
  ),
  anyPortalScripts: import.meta.env.VITE_ANY_PORTAL_SCRIPTS === 'true',
  analyticsScript: import.meta.env.VITE_ANALYTICS_SCRIPT ?? '',
  adminAccessPhrase: import.meta.env.VITE_ADMIN_ACCESS_PHRASE ?? '',
  countryService: import.meta.env.VITE_COUNTRY_SERVICE ?? '',
  mail: {
    service: import.meta.env.VITE_MAIL_SERVICE ?? '',
    key: import.meta.env.VITE_MAIL_KEY ?? '',
    sender: import.meta.env.VITE_MAIL_SENDER ?? '',
  },
  webTestSharing: {
    isOn: import.meta.env.VITE_WEB_TEST_SHARING === 'true',
    portalCookie: import.meta.env.VITE_WEB_TEST_PORTAL_COOKIE || 'quorvane_portal',
    tokenCookie: import.meta.env.VITE_WEB_TEST_TOKEN_COOKIE || 'quorvane_token',
  },
  testPortals: import.meta.env.DEV
    ? json<TestPortal[]>('VITE_TEST_PORTALS', import.meta.env.VITE_TEST_PORTALS, [])
    : [],
  /** Holds an access token: release builds never include it. */
  testLoginAddress:
    import.meta.env.VITE_DEVELOPMENT_MODE === 'true'
      ? (import.meta.env.VITE_TEST_LOGIN_ADDRESS ?? '')
      : '',
  developmentMode: import.meta.env.VITE_DEVELOPMENT_MODE === 'true',
  preferBuiltInTexts: import.meta.env.VITE_PREFER_BUILT_IN_TEXTS === 'true',
} as const
