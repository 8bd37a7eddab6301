import { defineAppModule, type InApiHandler } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { currentPage } from '@/core/router/current'
import { openWithState } from '@/core/router/navigation-state'
import type { Id } from '@/core/store/entities'

declare module '@/core/router/navigation-state' {
  interface NavigationState {
    /** The page opens with this game. */
    sessionId?: Id
  }
}

const opensGame: InApiHandler['action'] = ({ sessionId }) => {
  if (typeof sessionId !== 'string' && typeof sessionId !== 'number') return
  // Reopen the page if it shows another game.
  const isOpen = currentPage().name === 'brainbattle'
  openWithState({ name: 'brainbattle', force: isOpen }, { sessionId }, { replace: isOpen })
}

export default defineAppModule({
  name: 'brainbattle',
  access: false,
  stores: { brainbattle: () => import('./store').then((module) => module.useBrainbattleStore) },
  routes: [
    {
      path: '/brainbattle',
      name: 'brainbattle',
      component: () => import('./pages/BrainbattlePage.vue'),
    },
  ],
  menu: {
    order: 11,
    icon: 'google-controller',
    i18n: 'menu.views.MenuSlide.itemBrainbattle',
    url: '/brainbattle',
    activeRoutes: ['brainbattle'],
  },
  interceptor: [
    {
      title: 'Умный ринг',
      example: '/brainbattle/',
      regex: /^\/brainbattle\/?$/,
      path: '/brainbattle/',
    },
  ],
  inapi: [
    { event: 'brainbattle/start', action: opensPage('/brainbattle') },
    { event: 'brainbattle/finish', example: { sessionId: 301 }, action: opensGame },
    { event: 'brainbattle/remind', example: { sessionId: 301 }, action: opensGame },
  ],
})
