import { defineStore } from 'pinia'
import { onAppState, onKeyboard, showKeyboard } from './app'

/** The state of the on-screen keyboard. */
export const useKeyboardStore = defineStore('keyboard', {
  scope: 'device',
  state: () => ({ visibility: false, height: 0 }),
})

export function watchKeyboard(): void {
  const keyboard = useKeyboardStore()
  onKeyboard(
    (height) => keyboard.$patch({ visibility: true, height }),
    () => keyboard.$patch({ visibility: false, height: 0 }),
  )
  onAppState((isActive) => {
    if (isActive && keyboard.visibility) showKeyboard()
  })
}
