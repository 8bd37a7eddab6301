import { computed, ref, watch, watchEffect } from 'vue'
import { useKeyboardStore } from '@/core/phone/keyboard'
import { useThemingStore } from '@/core/portal/theming'
import { language } from '@/core/texts'

/** Below it what sticks to the edges of a window would leave no room to write: see `modal.css`. */
const lowRoom = 340
/** A browser doesn't tell of its keyboard, but nothing else leaves a page so little. */
const keyboardRoom = 240

/**
 * The room above the keyboard, in px. Phones make the web view itself shorter for it, before or after
 * they tell of it, so the keyboard is taken from the screen, which stays as it is.
 */
function useRoomAboveKeyboard() {
  const keyboard = useKeyboardStore()
  const readView = () => ({ width: innerWidth, height: innerHeight })
  const view = ref(readView())
  addEventListener('resize', () => (view.value = readView()))

  return computed(() => {
    const { height } = view.value
    if (keyboard.height === 0) return height < keyboardRoom ? height : undefined
    // Some phones name the sides of the screen as if it always stood upright.
    const sides = [screen.width, screen.height]
    const isTurned = view.value.width > (screen.width + screen.height) / 2
    const whole = isTurned ? Math.min(...sides) : Math.max(...sides)
    return Math.min(height, whole - keyboard.height)
  })
}

/** The phone's setting for larger letters, which tells of itself by nothing but their size. */
function followLetters() {
  const line = document.createElement('span')
  line.className = 'qv-sr-only'
  line.style.cssText = 'width: auto; height: auto; font-size: 1rem; line-height: 1'
  line.ariaHidden = 'true'
  line.textContent = 'A'
  document.body.append(line)
  new ResizeObserver(() => {
    document.documentElement.toggleAttribute('data-large', line.offsetHeight > 24)
  }).observe(line)
}

/** Keeps the page around the app in step: its language, the portal's colours, the room it has. */
export function useDocument() {
  const theming = useThemingStore()
  const room = useRoomAboveKeyboard()
  followLetters()

  watchEffect(() => {
    document.documentElement.lang = language.value
  })
  watchEffect(() => {
    // Without colours of a portal those of the last one stay until new ones come.
    const styles = document.querySelector('#platform_colors')
    if (theming.cssVars && styles) styles.textContent = theming.cssVars
  })
  watch(
    room,
    (height) => {
      const page = document.documentElement
      page.style.setProperty('--bodyMaxHeightWithKeyboard', height ? `${height}px` : 'none')
      page.toggleAttribute('data-low', height !== undefined && height < lowRoom)
      // The app has become shorter: the field that called the keyboard stays in sight.
      if (height) document.activeElement?.scrollIntoView({ block: 'nearest' })
    },
    { flush: 'post' },
  )

  return { height: computed(() => (room.value ? `${room.value}px` : '100%')) }
}
