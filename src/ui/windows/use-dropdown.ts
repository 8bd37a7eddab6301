import { nextTick, onScopeDispose, ref, type Ref } from 'vue'
import { isTouch } from '@/core/phone/touch'
import { usePopover } from '../inputs/use-popover'
import { menuPlace, type MenuPlacement } from './menu-place'

const delay = { show: 100, hide: 200 }

interface Settings {
  placement: MenuPlacement
  disabled: boolean
  /** Only the parent opens the menu, not the button. */
  isOwned: boolean
}

/** A dropdown menu that stays at its button. */
export function useDropdown(
  root: Readonly<Ref<HTMLElement | null>>,
  /** Covers the screen while the menu is open. */
  layer: Readonly<Ref<HTMLElement | null>>,
  menu: Readonly<Ref<HTMLElement | null>>,
  settings: () => Settings,
  hidden: () => void,
) {
  const isOpen = ref(false)
  const floating = usePopover(layer, place, () => root.value, hide)
  let timer: ReturnType<typeof setTimeout> | undefined
  /** A click doesn't close the menu that hovering has just opened. */
  let isPressed = false

  function place() {
    const button = root.value?.getBoundingClientRect()
    if (!button || !menu.value) return
    menu.value.style.maxHeight = ''
    const { offsetWidth: width, scrollHeight: height } = menu.value
    const screen = { width: innerWidth, height: innerHeight }
    const { left, top, maxHeight } = menuPlace(
      settings().placement,
      button,
      { width, height },
      screen,
    )
    Object.assign(menu.value.style, {
      left: `${left}px`,
      top: `${top}px`,
      maxHeight: `${maxHeight}px`,
    })
  }

  async function show() {
    clearTimeout(timer)
    if (isOpen.value || settings().disabled) return
    isOpen.value = true
    await nextTick()
    floating.show()
  }

  function hide() {
    clearTimeout(timer)
    isPressed = false
    if (!isOpen.value) return
    if (menu.value?.contains(document.activeElement)) {
      root.value?.querySelector<HTMLElement>('button, [tabindex]')?.focus()
    }
    isOpen.value = false
    floating.hide()
    hidden()
  }
  onScopeDispose(() => clearTimeout(timer))

  function hover(event: PointerEvent, change: () => void, time: number) {
    if (isTouch || event.pointerType !== 'mouse') return
    clearTimeout(timer)
    timer = setTimeout(change, time)
  }

  const listeners = {
    click() {
      if (isPressed || settings().isOwned) return hide()
      isPressed = true
      void show()
    },
    pointerenter: (event: PointerEvent) => settings().isOwned || hover(event, show, delay.show),
    pointerleave: (event: PointerEvent) => hover(event, hide, delay.hide),
    focusout({ relatedTarget }: FocusEvent) {
      if (!(relatedTarget instanceof Node)) return
      if (![root.value, layer.value].some((part) => part?.contains(relatedTarget))) hide()
    },
  }
  return { isOpen, show, hide, listeners }
}
