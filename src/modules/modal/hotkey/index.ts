import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'hotkey',
  access: false,
  homeTiles: { hotkey: () => import('./components/QvMiniWidgetHotkeys.vue') },
  stores: { hotkey: () => import('./store').then((module) => module.useHotkeyStore) },
})
