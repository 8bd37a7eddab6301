import { defineStore } from 'pinia'
import { fields } from '@/core/lost-focus'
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

const isWriting = () => document.activeElement?.matches(fields) === true

/** Wait for it before opening a window that the user hasn't asked for: it would close the keyboard. */
export async function whenNotTyping(): Promise<void> {
  while (isWriting()) await new Promise((resolve) => setTimeout(resolve, 300))
}
