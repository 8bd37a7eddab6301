import { computed, watch, watchEffect } from 'vue'
import { useKeyboardStore } from '@/core/phone/keyboard'
import { useThemingStore } from '@/core/portal/theming'
import { language } from '@/core/texts'

/** Keeps the page around the app in step: its language, the portal's colours, the room it has. */
export function useDocument() {
  const keyboard = useKeyboardStore()
  const theming = useThemingStore()

  const height = computed(() =>
    keyboard.height > 0 ? `${innerHeight - keyboard.height}px` : '100%',
  )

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
    document.documentElement.style.setProperty('--bodyMaxHeightWithKeyboard', limit)
  })

  return { height }
}
