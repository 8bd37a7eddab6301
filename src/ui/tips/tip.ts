import { effectScope, shallowRef, watchEffect, type ObjectDirective } from 'vue'
import { cleanWords } from '@/core/html/words'
import { plainText } from '@/core/html/text'
import { openClickedLink } from '@/core/links/interceptor'
import { useFieldPopover } from '../inputs/use-popover'
import './tip.css'

interface Tip {
  setText: (html: string) => void
  end: () => void
}

const tips = new WeakMap<Element, Tip>()

/** Whether a tap does more than show the tip. */
const hasOwnAction = (element: Element) =>
  element.closest('a, button, label, [role="button"]') && !element.closest(':disabled')

/** The tip tells why a button is disabled: the next tap does what is missing, such as answering a question. */
const isOnDisabled = (element: Element) =>
  Boolean(element.closest(':disabled') ?? element.querySelector(':disabled'))

function addTip(element: HTMLElement): Tip {
  const scope = effectScope()
  const listening = new AbortController()
  const { signal } = listening
  const card = shallowRef<HTMLElement | null>(null)
  const text = shallowRef('')
  const { show, hide } = scope.run(() =>
    useFieldPopover(
      shallowRef(element),
      card,
      () => false,
      close,
      () => isOnDisabled(element),
    ),
  )!

  let leaving: ReturnType<typeof setTimeout> | undefined
  const stay = () => clearTimeout(leaving)
  /** Only for a mouse. A finger leaves at once; then a tap elsewhere closes the tip. */
  function leave({ pointerType }: PointerEvent) {
    // Leaves time to reach a link in the tip.
    if (pointerType === 'mouse') leaving = setTimeout(close, 100)
  }

  function open() {
    stay()
    if (card.value || !text.value) return
    const words = document.createElement('span')
    words.className = 'qv-tip'
    words.popover = 'manual'
    words.addEventListener('pointerenter', stay)
    words.addEventListener('pointerleave', leave)
    // Keeps the focus on the element: otherwise the tip would close before the click.
    words.addEventListener('mousedown', (event) => event.preventDefault())
    words.addEventListener('click', openClickedLink)
    // Not into the element, which may be a picture or be redrawn.
    document.body.append(words)
    card.value = words
    show()
  }
  function close() {
    if (!card.value) return
    hide()
    card.value.remove()
    card.value = null
  }

  // The code that cleans HTML may load while the tip is open.
  scope.run(() =>
    watchEffect(
      () => {
        if (card.value) card.value.innerHTML = cleanWords(text.value)
      },
      { flush: 'sync' },
    ),
  )

  element.addEventListener('pointerenter', open, { signal })
  element.addEventListener('pointerleave', leave, { signal })
  // The finger scrolls.
  element.addEventListener('pointercancel', close, { signal })
  element.addEventListener('click', () => hasOwnAction(element) && close(), { signal })
  element.addEventListener('focusin', () => element.matches(':focus-visible') && open(), { signal })
  element.addEventListener('focusout', close, { signal })

  // Keys reach the tip of a plain text only if that can be focused.
  const isPlain = !element.closest('a, button, label, [tabindex="0"]')

  return {
    setText(html) {
      text.value = html
      if (html) {
        element.setAttribute('aria-description', plainText(html))
        if (isPlain) element.tabIndex = 0
      } else {
        element.removeAttribute('aria-description')
        if (isPlain) element.removeAttribute('tabindex')
        close()
      }
    },
    end() {
      close()
      listening.abort()
      scope.stop()
    },
  }
}

/** `v-tip="text"`: a tooltip (HTML) for mouse, touch and keyboard focus. */
export const vTip: ObjectDirective<HTMLElement, string | undefined> = {
  mounted(element, { value = '' }) {
    const tip = addTip(element)
    tips.set(element, tip)
    tip.setText(value)
  },
  updated(element, { value = '', oldValue = '' }) {
    if (value !== oldValue) tips.get(element)?.setText(value)
  },
  beforeUnmount: (element) => tips.get(element)?.end(),
}
