import type { RouteLocationNormalized, Router } from 'vue-router'
import { lazyComponent, preloadComponent } from '@/core/lazy-component'
import AuthLayout from './AuthLayout.vue'
import PlainLayout from './PlainLayout.vue'

const MobileLayout = lazyComponent(() => import('./MobileLayout.vue'))
const layouts = {
  'mobile-layout': MobileLayout,
  'desktop-layout':
    import.meta.env.VITE_PLATFORM === 'desktop'
      ? lazyComponent(() => import('./DesktopLayout.vue'))
      : MobileLayout,
  'auth-layout': AuthLayout,
  'pdf-layout': PlainLayout,
  'tilda-layout': PlainLayout,
}

/** What stands around a page. */
export const layoutOf = ({ meta }: Pick<RouteLocationNormalized, 'meta'>) =>
  layouts[meta.layout ?? 'mobile-layout']

/** The layout's code comes side by side with the page's, and both are drawn at once. */
export function holdForLayout(router: Router): void {
  router.beforeEach((to) => void preloadComponent(layoutOf(to)).catch(() => {}))
  router.beforeResolve((to) => preloadComponent(layoutOf(to)))
}
