import { nextTick, onMounted, reactive, useTemplateRef } from 'vue'

/**
 * A code typed into one cell a digit. It also comes whole: pasted, or filled in by the phone, which
 * has read the message.
 */
export function useCodeCells(length = 6) {
  const cells = reactive<string[]>(Array.from({ length }, () => ''))
  const inputs = useTemplateRef<HTMLInputElement[]>('fields')

  const focus = (place: number) => inputs.value?.[place]?.focus()
  // The page around them can't be focused before it has faded in.
  onMounted(() => setTimeout(focus, 200, 0))

  function clear() {
    cells.fill('')
    void nextTick(() => focus(0))
  }

  function takeWhole(text: string): boolean {
    const code = text.trim()
    if (code.length !== length || !/^\d+$/.test(code)) return false
    cells.splice(0, length, ...code)
    focus(length - 1)
    return true
  }

  function typed(place: number, field: HTMLInputElement) {
    const digits = field.value.replaceAll(/\D/g, '')
    if (!takeWhole(digits)) {
      const isFull = cells[place] !== '' && digits.length > 1
      if (!isFull) cells[place] = digits.slice(0, 1)
      if (digits) goOn(place)
      else if (field.value === '') focus(place - 1)
    }
    // What was not taken over is no change to the template.
    field.value = cells[place]!
  }

  /** To the next empty cell, or to one that was left out. */
  function goOn(place: number) {
    const next = cells.indexOf('', place + 1)
    const empty = next === -1 ? cells.lastIndexOf('') : next
    if (empty !== -1) focus(empty)
  }

  function pressed(place: number, event: KeyboardEvent) {
    const step = { ArrowLeft: -1, ArrowRight: 1, Backspace: cells[place] ? 0 : -1 }[event.key]
    if (!step) return
    event.preventDefault()
    focus(place + step)
  }

  function pasted(event: ClipboardEvent) {
    event.preventDefault()
    takeWhole(event.clipboardData?.getData('text') ?? '')
  }

  return { cells, clear, typed, pressed, pasted }
}
