import { linksInterceptor } from '@/core/links/interceptor'
import { onAppLink } from '@/core/phone/app'

/** What the phone hands to the app: links of its own scheme and addresses of the portal. */
export function followAppLinks(): void {
  onAppLink((link) => linksInterceptor(link, { isDeepLink: true }))
}
