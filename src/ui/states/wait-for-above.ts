import { computed, onBeforeUnmount, onMounted, ref, shallowReactive, watch, type Ref } from 'vue'

/** The skeletons on the screen. */
const skeletons = shallowReactive(new Set<HTMLElement>())

export function useSkeleton(part: Readonly<Ref<HTMLElement | null>>): void {
  let own: HTMLElement | null = null
  onMounted(() => {
    own = part.value
    if (own) skeletons.add(own)
  })
  onBeforeUnmount(() => own && skeletons.delete(own))
}

/** Maximum waiting time, in milliseconds. */
const waitTimeout = 2000

/**
 * True while skeletons are left above a part that is ready: content that loads above it would push it away
 * under the user's finger.
 */
export function useWaitForAbove(
  part: Readonly<Ref<HTMLElement | null>>,
  isReady: () => boolean,
): Readonly<Ref<boolean>> {
  const mayWait = ref(!isReady())
  const stop = watch(isReady, () => {
    stop()
    setTimeout(() => (mayWait.value = false), waitTimeout)
  })
  return computed(() => {
    const own = part.value
    if (!mayWait.value || !own || skeletons.size === 0) return false
    const page = own.closest('ion-content')
    const isAbove = (skeleton: HTMLElement) =>
      page?.contains(skeleton) &&
      Boolean(own.compareDocumentPosition(skeleton) & Node.DOCUMENT_POSITION_PRECEDING)
    return [...skeletons].some(isAbove)
  })
}
