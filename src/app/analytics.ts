import type { RouteLocationNormalized, Router } from 'vue-router'
import { build } from '@/core/build'
import { useThemingStore } from '@/core/portal/theming'

type Counter = ((...call: unknown[]) => void) & { a?: unknown[][]; l?: number }

declare global {
  interface Window {
    ym?: Counter
  }
}

/** The address of these pages holds a token. */
const isSecret = ({ name }: RouteLocationNormalized) =>
  name === 'login-oauth-result' || name === 'password-restore'

/** Starts the portal's web analytics, if its theme has a counter and the build a script. */
export function startAnalytics(router: Router): void {
  const { ymCounter } = useThemingStore()
  if (!ymCounter || !build.analyticsScript) return

  const counter: Counter = (window.ym ??= (...call) => {
    ;(counter.a ??= []).push(call)
  })
  counter.l = Date.now()
  const script = document.createElement('script')
  script.async = true
  script.src = build.analyticsScript

  counter(Number(ymCounter), 'init', {
    clickmap: true,
    trackLinks: true,
    accurateTrackBounce: true,
    webvisor: true,
    defer: true,
  })
  router.afterEach((to, from, failure) => {
    if (failure || isSecret(to)) return
    // Not before the first allowed page: the script reads the address itself, too.
    if (!script.isConnected) document.head.append(script)
    counter(Number(ymCounter), 'hit', to.path, { referer: isSecret(from) ? '' : from.path })
  })
}
