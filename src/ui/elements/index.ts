import { initialize } from '@ionic/core/components'
import { defineCustomElement as defineApp } from '@ionic/core/components/ion-app.js'
import { defineCustomElement as defineContent } from '@ionic/core/components/ion-content.js'
import { defineCustomElement as defineRipple } from '@ionic/core/components/ion-ripple-effect.js'
import { defineCustomElement as defineSplitPane } from '@ionic/core/components/ion-split-pane.js'
import { importWithRetry } from '@/core/lazy-component'

/**
 * The framework's elements (`<ion-…>` in templates). Those that a page stands in are alive at once; the
 * menu, the pulling down and spinners come to life behind the first screen.
 */
export function defineElements(): void {
  initialize({ mode: 'md', hardwareBackButton: false })
  defineApp()
  defineContent()
  defineSplitPane()
  // The first tap asks it for its ring.
  defineRipple()
}

/** Without them no menu opens. */
export const defineLateElements = () => importWithRetry(() => import('./late'))
