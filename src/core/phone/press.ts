import { fields } from '@/core/lost-focus'

/** Until when a press counts: until its click, or for 600 ms if none comes. */
let pressedUntil = 0
addEventListener('pointerdown', () => (pressedUntil = performance.now() + 600), true)
for (const end of ['click', 'pointercancel']) addEventListener(end, () => (pressedUntil = 0), true)

/** The user is tapping: if the page changed now, the tap would hit another element. */
export const isPressed = () => performance.now() < pressedUntil

export async function whenReleased(): Promise<void> {
  while (isPressed()) await new Promise((resolve) => setTimeout(resolve, 50))
}

let clickedAt = -Infinity
let clicked: EventTarget[] = []
addEventListener(
  'click',
  (event) => {
    clickedAt = performance.now()
    clicked = event.composedPath()
  },
  true,
)

/** Whether the user has just clicked inside an element: what appears in it now is the result. */
export const isClicked = (element?: Element | null) =>
  performance.now() - clickedAt < 300 && clicked.some((target) => target === element)

let lastIgnored: AbortController | undefined

/** Ignores the click of the current press. */
export function ignoreNextClick(): void {
  const ignored = new AbortController()
  lastIgnored = ignored
  const { signal } = ignored
  const stop = (event: MouseEvent) => {
    // A swipe or a long press has no click. `detail` is 0 for a later one by the keyboard or by code.
    if (event.detail === 0) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  addEventListener('click', stop, { capture: true, once: true, signal })
  addEventListener('pointerdown', () => ignored.abort(), { capture: true, once: true, signal })
}

/** For controls that act without a click, such as sliders: whether the current press has its click ignored. */
export const isClickIgnored = () => lastIgnored?.signal.aborted === false

const isWriting = () => document.activeElement?.matches(fields) === true

/** Wait for it before opening a window that the user hasn't asked for: it would close the keyboard. */
export async function whenNotTyping(): Promise<void> {
  while (isWriting()) await new Promise((resolve) => setTimeout(resolve, 300))
}
