import { minimizeApp, onBackButton } from '@/core/phone/app'
import { backButtonQueue, overPage } from '@/core/phone/back-button'
import { currentPage } from '@/core/router/current'
import { canGoBack, goBack } from '@/core/router/go-back'
import { closeTopmost } from '@/core/windows/close'

/**
 * What the phone's back button does where nothing else wants it: it closes what lies on top of the
 * page, else goes back one page, else puts the app behind others.
 */
export function useRootBackButton(): void {
  backButtonQueue.add(() => !closeTopmost(), overPage)
  backButtonQueue.add(() => {
    if (!currentPage().meta.DISABLE_BACKBUTTON && canGoBack()) goBack()
    else minimizeApp()
  })
  onBackButton(() => backButtonQueue.use())
}
