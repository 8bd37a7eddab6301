import { minimizeApp, onBackButton } from '@/core/phone/app'
import { backButtonQueue, overPage } from '@/core/phone/back-button'
import { currentPage, isPageOpening } from '@/core/router/current'
import { canGoBack, goBack } from '@/core/router/go-back'
import { closeTopmost } from '@/core/windows/close'

/**
 * The default of the phone's back button: closes the topmost window, else goes back, else minimizes the app.
 */
export function useRootBackButton(): void {
  backButtonQueue.add(() => !closeTopmost(), overPage)
  backButtonQueue.add(() => {
    if (!currentPage().meta.DISABLE_BACKBUTTON && canGoBack()) goBack()
    // Not while a tapped page is opening: it would be open when the user returns.
    else if (!isPageOpening.value) minimizeApp()
  })
  onBackButton(() => backButtonQueue.use())
}
