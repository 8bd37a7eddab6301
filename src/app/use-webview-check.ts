import { onMounted } from 'vue'
import { isAndroid } from '@/core/phone/app'
import { openOutside } from '@/core/phone/browser'
import { t } from '@/core/texts'

const store = 'https://play.google.com/store/apps/details?id=com.google.android.webview'

/**
 * Offers to update an old Android web view, which shows pages wrongly. Styles set `--show-browser-warning` if
 * it lacks a feature.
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
