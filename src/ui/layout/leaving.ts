import { useMedia } from './media'

/** Whoever asks for less motion sees what leaves go at once, nothing beside what takes its place. */
export const usePrefersReducedMotion = () => useMedia('(prefers-reduced-motion: reduce)')

/** What fades is still drawn: nobody taps it any more, nor has it read aloud. */
export function putOutOfReach(leaving: Element): void {
  leaving.toggleAttribute('inert', true)
}
