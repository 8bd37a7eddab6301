import { build } from '@/core/build'
import { closeInAppBrowser } from '@/core/phone/browser'
import { onAppLink } from '@/core/phone/app'
import { openAddress } from '@/core/router/current'
import { closeTopModal } from '@/core/windows/close'

/** Links of the app's own scheme lead to its pages: com.quorvane.veltrano:///lesson/5. */
export function followAppLinks(): void {
  const scheme = `${build.urlScheme}://`
  onAppLink((url) => {
    if (!url.toLowerCase().startsWith(scheme.toLowerCase())) return
    const address = url.slice(scheme.length)
    if (!address) return
    closeInAppBrowser()
    void closeTopModal()
    openAddress(address)
  })
}
