import { nextTick } from 'vue'
import { isPressed } from '@/core/phone/press'
import { scrollMotion } from '@/core/router/scroll'

let isShowing = false

/**
 * Scrolls to the field of new errors, as after a tap on a button further down. Of several fields the first is
 * shown. Nothing moves while the user is tapping the next field.
 */
export function showErrorsOf(block: Element | null): void {
  if (isShowing || isPressed()) return
  isShowing = true
  void nextTick(() => (isShowing = false))
  const field = block?.closest('.qv-field') ?? block
  field?.scrollIntoView({ behavior: scrollMotion(), block: 'nearest' })
}
