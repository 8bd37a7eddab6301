/**
 * What is fixed when the app is built: the one place that reads the build's settings.
 * Their meaning is told where they stand, in `.env`.
 */
const env = import.meta.env

export interface CustomerPortal {
  name: string
  title: string
  /** Host of the portal's server. */
  api: string
  /** Hosts that serve this portal's web build. */
  domains: string[]
}

/** A portal to try things on, with people to sign in as. Release builds know none. */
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
  portalHost: env.VITE_PORTAL_HOST ?? '',
  urlScheme: env.VITE_URL_SCHEME || 'com.quorvane.veltrano',
  trustedAccounts: list(env.VITE_TRUSTED_ACCOUNTS),
  supportEmail: env.VITE_SUPPORT_EMAIL ?? '',
  examplePortal: env.VITE_EXAMPLE_PORTAL ?? '',
  customerPortals: json<CustomerPortal[]>('VITE_CUSTOMER_PORTALS', env.VITE_CUSTOMER_PORTALS, []),
  analyticsScript: env.VITE_ANALYTICS_SCRIPT ?? '',
  adminAccessPhrase: env.VITE_ADMIN_ACCESS_PHRASE ?? '',
  countryService: env.VITE_COUNTRY_SERVICE ?? '',
  mail: {
    service: env.VITE_MAIL_SERVICE ?? '',
    key: env.VITE_MAIL_KEY ?? '',
    sender: env.VITE_MAIL_SENDER ?? '',
  },
  webTestSharing: {
    isOn: env.VITE_WEB_TEST_SHARING === 'true',
    portalCookie: env.VITE_WEB_TEST_PORTAL_COOKIE || 'quorvane_portal',
    tokenCookie: env.VITE_WEB_TEST_TOKEN_COOKIE || 'quorvane_token',
  },
  testPortals: json<TestPortal[]>('VITE_TEST_PORTALS', env.VITE_TEST_PORTALS, []),
  developmentMode: env.VITE_DEVELOPMENT_MODE === 'true',
  preferBuiltInTexts: env.VITE_PREFER_BUILT_IN_TEXTS === 'true',
} as const
