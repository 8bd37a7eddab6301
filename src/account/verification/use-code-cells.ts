import { nextTick, onMounted, reactive, useTemplateRef } from 'vue'

/** A field with one cell per digit. The whole code may also be pasted, or filled in by the phone. */
export function useCodeCells(length = 6) {
  const cells = reactive<string[]>(Array.from({ length }, () => ''))
  const inputs = useTemplateRef<HTMLInputElement[]>('fields')

  const focus = (place: number) => inputs.value?.[place]?.focus()
  // Elements can't get the focus until the page has faded in.
  onMounted(() => setTimeout(focus, 200, 0))

  function clear() {
    cells.fill('')
    void nextTick(() => focus(0))
  }

  function fillAll(text: string): boolean {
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
    } else if (digits && !fillAll(digits)) {
      // A second digit in a cell goes to the next empty one.
      const isFull = cells[place] !== '' && digits.length > 1
      const target = isFull ? cells.indexOf('', place + 1) : place
      const digit = isFull ? digits.replace(cells[place]!, '') : digits
      if (target !== -1) cells[target] = digit.charAt(0)
      focusEmpty(target === -1 ? place : target)
    }
    // Vue doesn't reset the field if the cell hasn't changed.
    field.value = cells[place]!
  }

  /** Focuses the previous cell without selecting its digit, so that typing doesn't replace it. */
  function goBack(place: number) {
    focus(place - 1)
    inputs.value?.[place - 1]?.setSelectionRange(1, 1)
  }

  /** Focuses the next empty cell, or an earlier one. */
  function focusEmpty(place: number) {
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
    fillAll(event.clipboardData?.getData('text') ?? '')
  }

  return { cells, clear, typed, pressed, pasted }
}
