import { onScopeDispose, readonly, ref } from 'vue'

/** Whether a media query matches, as it changes: `const isWide = useMedia('(width >= 1024px)')`. */
export function useMedia(query: string) {
  const media = matchMedia(query)
  const matches = ref(media.matches)
  const update = () => (matches.value = media.matches)
  media.addEventListener('change', update)
  onScopeDispose(() => media.removeEventListener('change', update))
  return readonly(matches)
}

let wideScreen: MediaQueryList | undefined
/** Whether there is room beside a page. To ask for the window's width would lay the page out first. */
export const isWide = () => (wideScreen ??= matchMedia('(width >= 1024px)')).matches
