import { defineCustomElement as defineMenu } from '@ionic/core/components/ion-menu.js'
import { defineCustomElement as defineRefresher } from '@ionic/core/components/ion-refresher.js'
import { defineCustomElement as defineRefresherContent } from '@ionic/core/components/ion-refresher-content.js'
import { defineCustomElement as defineSpinner } from '@ionic/core/components/ion-spinner.js'

for (const define of [defineMenu, defineRefresher, defineRefresherContent, defineSpinner]) {
  define()
}
