import { defineAppModule } from '@/core/modules/module'
import { openPortalLink } from '@/core/links/portal-link'
import { usePlatformStore } from '@/core/portal/platform'

export default defineAppModule({
  name: 'pvxloyalty',
  access: false,
  menu: {
    order: 99,
    icon: 'card',
    i18n: 'menu.views.MenuSlide.itemPvxloyalty',
    url: '/pvxloyalty',
    // Exists on the portal only.
    action: ({ url }) => openPortalLink(usePlatformStore().baseUrl + url),
    activeRoutes: [],
  },
})
