import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'hotkey',
  access: false,
  stores: { hotkey: () => import('./store').then((module) => module.useHotkeyStore) },
})
