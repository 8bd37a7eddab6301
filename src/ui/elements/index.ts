import { initialize } from '@ionic/core/components'
import { defineCustomElement as defineApp } from '@ionic/core/components/ion-app.js'
import { defineCustomElement as defineContent } from '@ionic/core/components/ion-content.js'
import { defineCustomElement as defineRipple } from '@ionic/core/components/ion-ripple-effect.js'
import { defineCustomElement as defineSplitPane } from '@ionic/core/components/ion-split-pane.js'
import { importWithRetry } from '@/core/lazy-component'

/**
 * Defines the framework's elements (`<ion-…>` in templates) that every page needs. The menu, refresher and
 * spinners are defined after the first screen.
 */
export function defineElements(): void {
  initialize({ mode: 'md', hardwareBackButton: false })
  defineApp()
  defineContent()
  defineSplitPane()
  // Needed at the first tap.
  defineRipple()
}

/** Retried until they load: the menu needs them. */
export const defineLateElements = () => importWithRetry(() => import('./late'))
