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
    if (field.value === '') {
      cells[place] = ''
      goBack(place)
    } else if (digits && !takeWhole(digits)) {
      // Behind the digit of a full cell the code goes on in the next empty one.
      const isFull = cells[place] !== '' && digits.length > 1
      const taking = isFull ? cells.indexOf('', place + 1) : place
      const digit = isFull ? digits.replace(cells[place]!, '') : digits
      if (taking !== -1) cells[taking] = digit.charAt(0)
      goOn(taking === -1 ? place : taking)
    }
    // What was not taken over is no change to the template.
    field.value = cells[place]!
  }

  /** The next digit doesn't replace the one before: that one is still right. */
  function goBack(place: number) {
    focus(place - 1)
    inputs.value?.[place - 1]?.setSelectionRange(1, 1)
  }

  /** To the next empty cell, or to one that was left out. */
  function goOn(place: number) {
    const next = cells.indexOf('', place + 1)
    const empty = next === -1 ? cells.lastIndexOf('') : next
    if (empty !== -1) focus(empty)
  }

  function pressed(place: number, event: KeyboardEvent) {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
    if (step) focus(place + step)
    else if (event.key === 'Backspace' && !cells[place]) goBack(place)
    else return
    event.preventDefault()
  }

  function pasted(event: ClipboardEvent) {
    event.preventDefault()
    takeWhole(event.clipboardData?.getData('text') ?? '')
  }

  return { cells, clear, typed, pressed, pasted }
}
