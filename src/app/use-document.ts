import { computed, ref, watch, watchEffect } from 'vue'
import { useKeyboardStore } from '@/core/phone/keyboard'
import { useThemingStore } from '@/core/portal/theming'
import { language } from '@/core/texts'

/** Below this height windows have no sticky parts, which would leave no room to write: see `modal.css`. */
const lowHeight = { usualFont: 340, largeFont: 500 }
/** Browsers don't report their keyboard: below this height of the page it must be open. */
const keyboardOpenBelow = 240

/**
 * The height above the keyboard, in px. Phones shrink the web view before or after they report the keyboard,
 * so this subtracts it from the screen's height, which is constant.
 */
function useHeightAboveKeyboard() {
  const keyboard = useKeyboardStore()
  const readView = () => ({ width: innerWidth, height: innerHeight })
  const view = ref(readView())
  addEventListener('resize', () => (view.value = readView()))

  return computed(() => {
    const { height } = view.value
    if (keyboard.height === 0) return height < keyboardOpenBelow ? height : undefined
    // Some phones report the sides of the screen in portrait order in landscape, too.
    const sides = [screen.width, screen.height]
    const isLandscape = view.value.width > (screen.width + screen.height) / 2
    const screenHeight = isLandscape ? Math.min(...sides) : Math.max(...sides)
    return Math.min(height, screenHeight - keyboard.height)
  })
}

/** Sets `data-large` for large fonts. Only a letter's size shows the phone's setting, so this measures one. */
function useLargeFont() {
  const isLarge = ref(false)
  const line = document.createElement('span')
  line.className = 'qv-sr-only'
  line.style.cssText = 'width: auto; height: auto; font-size: 1rem; line-height: 1'
  line.ariaHidden = 'true'
  line.textContent = 'A'
  document.body.append(line)
  new ResizeObserver(() => {
    isLarge.value = line.offsetHeight >= 24
    document.documentElement.toggleAttribute('data-large', isLarge.value)
  }).observe(line)
  return isLarge
}

/** Keeps the document up to date: its language, the portal's colours and the available height. */
export function useDocument() {
  const theming = useThemingStore()
  const available = useHeightAboveKeyboard()
  const isFontLarge = useLargeFont()

  watchEffect(() => {
    document.documentElement.lang = language.value
  })
  watchEffect(() => {
    // Without colours keep the current ones until new ones come.
    const styles = document.querySelector('#platform_colors')
    if (theming.cssVars && styles) styles.textContent = theming.cssVars
  })
  watch(
    available,
    (height) => {
      const page = document.documentElement
      page.style.setProperty('--bodyMaxHeightWithKeyboard', height ? `${height}px` : 'none')
      const low = isFontLarge.value ? lowHeight.largeFont : lowHeight.usualFont
      page.toggleAttribute('data-low', height !== undefined && height < low)
      // Keeps the focused field visible above the keyboard.
      if (height) document.activeElement?.scrollIntoView({ block: 'nearest' })
    },
    { flush: 'post' },
  )

  return { height: computed(() => (available.value ? `${available.value}px` : '100%')) }
}
