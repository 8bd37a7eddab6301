import { onMounted } from 'vue'
import { isAndroid } from '@/core/phone/app'
import { openOutside } from '@/core/phone/browser'
import { t } from '@/core/texts'

const store = 'https://play.google.com/store/apps/details?id=com.google.android.webview'

/**
 * An old system component shows pages wrongly. A style that it doesn't understand can set
 * `--show-browser-warning`; the user is then offered the update, once the first work is done.
 */
export function useWebviewCheck(): void {
  onMounted(() => {
    if (!isAndroid()) return
    setTimeout(() => {
      const warning = getComputedStyle(document.body).getPropertyValue('--show-browser-warning')
      if (!Number(warning)) return
      if (window.confirm(t('base.unsupported_android_webview'))) openOutside(store)
    }, 90_000)
  })
}
