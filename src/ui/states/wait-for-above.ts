import { computed, nextTick, onBeforeUnmount, onMounted, ref, shallowReactive, watch } from 'vue'
import type { Ref } from 'vue'
import { scrollAreaOf } from '@/ui/lists/scroll-area'

/** The skeletons on the screen. */
const skeletons = shallowReactive(new Set<HTMLElement>())
/** Parts that have waited long enough and are shown below skeletons, with their offsets. */
const shownEarly = new Map<HTMLElement, number>()

export function useSkeleton(part: Readonly<Ref<HTMLElement | null>>): void {
  let own: HTMLElement | null = null
  onMounted(() => {
    own = part.value
    if (own) skeletons.add(own)
  })
  onBeforeUnmount(() => {
    if (!own) return
    if (shownEarly.size > 0) void keepInPlace()
    skeletons.delete(own)
  })
}

function isBelowSkeleton(part: HTMLElement): boolean {
  const page = part.closest('ion-content')
  const isAbove = (skeleton: HTMLElement) =>
    page?.contains(skeleton) &&
    Boolean(part.compareDocumentPosition(skeleton) & Node.DOCUMENT_POSITION_PRECEDING)
  return [...skeletons].some(isAbove)
}

/** Distance from the beginning of the page. */
const offsetOf = (part: HTMLElement) =>
  part.getBoundingClientRect().top + scrollAreaOf(part).scrollTop

/** Scrolls by the height of what has appeared above a part that is shown already. */
async function keepInPlace(): Promise<void> {
  await nextTick()
  // A list comes after the section that it is in.
  const [part, offset = 0] = [...shownEarly].at(-1) ?? []
  if (part?.isConnected) scrollAreaOf(part).scrollTop += offsetOf(part) - offset
  for (const one of shownEarly.keys()) {
    if (isBelowSkeleton(one)) shownEarly.set(one, offsetOf(one))
    else shownEarly.delete(one)
  }
}

/** Maximum waiting time, in milliseconds. */
const waitTimeout = 2000

/**
 * True while skeletons are left above a part that is ready: content that loads above it would push it away
 * under the user's finger. What takes longer scrolls the page instead.
 */
export function useWaitForAbove(
  part: Readonly<Ref<HTMLElement | null>>,
  isReady: () => boolean,
): Readonly<Ref<boolean>> {
  const mayWait = ref(!isReady())
  const stop = watch(isReady, () => {
    stop()
    setTimeout(async () => {
      mayWait.value = false
      await nextTick()
      const own = part.value
      if (own && isBelowSkeleton(own)) shownEarly.set(own, offsetOf(own))
    }, waitTimeout)
  })
  return computed(() => mayWait.value && part.value !== null && isBelowSkeleton(part.value))
}
