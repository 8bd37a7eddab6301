import { onScopeDispose, readonly, ref } from 'vue'

/** Whether a media query matches, as it changes: `const isWide = useMedia('(width >= 1024px)')`. */
export function useMedia(query: string) {
  const media = matchMedia(query)
  const matches = ref(media.matches)
  const look = () => (matches.value = media.matches)
  media.addEventListener('change', look)
  onScopeDispose(() => media.removeEventListener('change', look))
  return readonly(matches)
}
