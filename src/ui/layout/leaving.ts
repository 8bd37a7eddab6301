import { useMedia } from './media'

/** With it pages and windows disappear at once, without a transition. */
export const usePrefersReducedMotion = () => useMedia('(prefers-reduced-motion: reduce)')

/** An element that fades out must not take taps or be read by screen readers. */
export function makeInert(leaving: Element): void {
  leaving.toggleAttribute('inert', true)
}
