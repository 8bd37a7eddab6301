import { fields } from '@/core/lost-focus'

/** When a press is no tap any more, though neither a click nor scrolling came of it. */
let ends = 0
addEventListener('pointerdown', () => (ends = performance.now() + 600), true)
for (const end of ['click', 'pointercancel']) addEventListener(end, () => (ends = 0), true)

/** A finger lies on the screen: what changes now would be tapped in place of what it was meant for. */
export const isPressed = () => performance.now() < ends

export async function whenReleased(): Promise<void> {
  while (isPressed()) await new Promise((resolve) => setTimeout(resolve, 50))
}

const isWriting = () => document.activeElement?.matches(fields) === true

/** A window that comes by itself would take the keyboard away in the middle of a word. */
export async function whenNotTyping(): Promise<void> {
  while (isWriting()) await new Promise((go) => setTimeout(go, 300))
}
