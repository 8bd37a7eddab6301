/// <reference types="vite/client" />

declare const __APP_VERSION__: string

interface ImportMetaEnv {
  readonly VITE_PLATFORM?: string
  readonly VITE_PORTAL_HOST?: string
  readonly VITE_URL_SCHEME?: string
  readonly VITE_TRUSTED_ACCOUNTS?: string
  readonly VITE_SUPPORT_EMAIL?: string
  readonly VITE_EXAMPLE_PORTAL?: string
  readonly VITE_CUSTOMER_PORTALS?: string
  readonly VITE_ANY_PORTAL_SCRIPTS?: string
  readonly VITE_ANALYTICS_SCRIPT?: string
  readonly VITE_ADMIN_ACCESS_PHRASE?: string
  readonly VITE_COUNTRY_SERVICE?: string
  readonly VITE_MAIL_SERVICE?: string
  readonly VITE_MAIL_KEY?: string
  readonly VITE_MAIL_SENDER?: string
  readonly VITE_TEST_PORTALS?: string
  readonly VITE_WEB_TEST_SHARING?: string
  readonly VITE_WEB_TEST_PORTAL_COOKIE?: string
  readonly VITE_WEB_TEST_TOKEN_COOKIE?: string
  readonly VITE_TEST_LOGIN_ADDRESS?: string
  readonly VITE_DEVELOPMENT_MODE?: string
  readonly VITE_PREFER_BUILT_IN_TEXTS?: string
}

/** The modules' texts of one language, as `ru-home` and `ru-others`. */
declare module 'virtual:texts/*' {
  const texts: import('@/core/texts/tree').TextTree
  export default texts
}
