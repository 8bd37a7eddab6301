import { defineStore } from 'pinia'
import { nextTick } from 'vue'
import { onAppState, onKeyboard, showKeyboard } from './app'

/** The on-screen keyboard: pages drop their decorations while it covers half of the screen. */
export const useKeyboardStore = defineStore('keyboard', {
  outlives: 'session',
  state: () => ({ visibility: false, height: 0 }),
})

export function followKeyboard(): void {
  const keyboard = useKeyboardStore()
  onKeyboard(
    async (height) => {
      keyboard.$patch({ visibility: true, height })
      // The app has become shorter by now: the field that called the keyboard stays in sight.
      await nextTick()
      document.activeElement?.scrollIntoView({ block: 'nearest' })
    },
    () => keyboard.$patch({ visibility: false, height: 0 }),
  )
  onAppState((isActive) => {
    if (isActive && keyboard.visibility) showKeyboard()
  })
}
