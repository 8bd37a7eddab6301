import { watch } from 'vue'
import { build } from '@/core/build'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from './auth'

const days = 300

/** Shares the session with tests of the portal's web pages by cookies, if the build allows it. */
export function shareWithWebTests(): void {
  const { isOn, portalCookie, tokenCookie } = build.webTestSharing
  if (!isOn) return
  const share = (name: string, value: string) => {
    document.cookie = `${name}=${encodeURIComponent(value)}; path=/; max-age=${days * 86_400}; samesite=strict`
  }
  watch(
    () => usePlatformStore().baseUrl,
    (address) => share(portalCookie, address),
  )
  watch(
    () => useAuthStore().token,
    (token) => share(tokenCookie, token),
  )
}
