import { watch } from 'vue'
import { escapeHtml } from '@/core/html/text'
import { currentPage, openAddress } from '@/core/router/current'
import { useAuthStore } from '@/core/session/auth'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'
import type { RequestError } from './http'
import { useThemingStore } from './theming'
import { isTold } from './told'

/**
 * What the app itself says to a refused call, before the caller learns of it: 401 ends the session,
 * 400 tells the portal's message, 500 whom to ask. Anything else is the caller's.
 */
export function answerServerError(error: RequestError): void {
  const { response, config } = error
  if (!response) return
  if (response.status === 401) refuseToken(config?.headers.Authorization)
  if (config?.skipErrorInterceptor) return

  if (response.status === 400) {
    const message = (response.data as { message?: string } | undefined)?.message
    showServerError(error, message || '400')
  } else if (response.status === 500) {
    const { supportEmail } = useThemingStore()
    showServerError(error, t('services.catchServerErrors.alertPopUp_500_message') + supportEmail)
  }
}

const shown = new Set<string>()

/**
 * A portal that is down refuses many calls at once; the user hears of it once. Whoever asked hears of
 * it first, and may turn the page into an error page, even after another of its calls has been told.
 */
function showServerError(error: RequestError, message: string): void {
  const isToldElsewhere = () => isTold(error)
  // Who has seen it there may have asked anew since.
  let wasTold = false
  const stop = watch(isToldElsewhere, (isNow) => (wasTold ||= isNow), {
    immediate: true,
    flush: 'sync',
  })
  const tell = async () => {
    stop()
    if (wasTold || shown.has(message)) return
    shown.add(message)
    await showNotice({
      header: t('services.catchServerErrors.alertPopUp_header'),
      message: escapeHtml(message),
      goesWhen: isToldElsewhere,
    })
    shown.delete(message)
  }
  // The calls of one page come back one after another.
  setTimeout(tell, error.config?.method === 'GET' ? 300 : 0)
}

let isAsking = false

function refuseToken(token: unknown): void {
  const auth = useAuthStore()
  // A late answer to an older token says nothing about the present one.
  if (auth.token && token !== auth.token) return
  auth.setToken('')
  if (isAsking || currentPage().meta.layout === 'auth-layout') return
  isAsking = true
  void showNotice({
    header: t('services.catchServerErrors.alertAuthToken_header'),
    message: t('services.catchServerErrors.alertAuthToken_message'),
    backdropDismiss: false,
    onOk: () => openAddress('/logout'),
  }).finally(() => {
    isAsking = false
  })
}
