import { computed, ref, watch, watchEffect } from 'vue'
import { useKeyboardStore } from '@/core/phone/keyboard'
import { useThemingStore } from '@/core/portal/theming'
import { language } from '@/core/texts'

const viewSize = () => ({ width: innerWidth, height: innerHeight })

/** Keeps the page around the app in step: its language, the portal's colours, the room it has. */
export function useDocument() {
  const keyboard = useKeyboardStore()
  const theming = useThemingStore()

  const view = ref(viewSize())
  addEventListener('resize', () => (view.value = viewSize()))
  /** Many phones make the view itself shorter for the keyboard, before or after they tell of it. */
  const height = computed(() => {
    if (!keyboard.height) return '100%'
    const { width, height } = view.value
    const [short, long] = [
      Math.min(screen.width, screen.height),
      Math.max(screen.width, screen.height),
    ]
    const whole = width > (short + long) / 2 ? short : long
    return `${Math.min(height, whole - keyboard.height)}px`
  })

  watchEffect(() => {
    document.documentElement.lang = language.value
  })
  watchEffect(() => {
    // Without colours of a portal those of the last one stay until new ones come.
    const styles = document.querySelector('#platform_colors')
    if (theming.cssVars && styles) styles.textContent = theming.cssVars
  })
  watch(height, (room) => {
    const limit = room === '100%' ? 'none' : room
    const { style, dataset } = document.documentElement
    style.setProperty('--bodyMaxHeightWithKeyboard', limit)
    if (Number.parseInt(room) < 340 && room !== '100%') dataset.low = ''
    else delete dataset.low
  })

  return { height }
}
