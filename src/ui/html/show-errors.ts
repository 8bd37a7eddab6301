import { nextTick } from 'vue'
import { isPressed } from '@/core/phone/taps'
import { scrollMotion } from '@/core/router/scroll'

let isShowing = false

/** Where the user is just typing, or where a key has just moved the focus. */
let written: EventTarget | null = null
function follow(event: Event) {
  written = event instanceof FocusEvent ? event.relatedTarget : event.target
  setTimeout(() => (written = null))
}
for (const name of ['input', 'blur']) addEventListener(name, follow, true)

/**
 * Scrolls to the field of new errors, as after a tap on a button further down. Of several fields the first is
 * shown. Nothing moves while the user is tapping the next field or typing in another one.
 */
export function showErrorsOf(block: Element | null): void {
  const field = block?.closest('.qv-field') ?? block
  const isElsewhere = written instanceof Node && !field?.contains(written)
  if (isShowing || isPressed() || isElsewhere) return
  isShowing = true
  void nextTick(() => (isShowing = false))
  field?.scrollIntoView({ behavior: scrollMotion(), block: 'nearest' })
}
