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
/** Whether the screen is wide. Not `innerWidth`, which would force a layout. */
export const isWide = () => (wideScreen ??= matchMedia('(width >= 1024px)')).matches
