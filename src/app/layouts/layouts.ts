import type { RouteLocationNormalized } from 'vue-router'
import { lazyComponent } from '@/core/lazy-component'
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

export const layoutOf = ({ meta }: Pick<RouteLocationNormalized, 'meta'>) =>
  layouts[meta.layout ?? 'mobile-layout']
