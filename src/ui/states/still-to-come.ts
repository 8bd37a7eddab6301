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

/** How long it waits at most, in milliseconds. */
const waitTimeout = 2000

/**
 * A part that is ready before what stands above it would move away under a finger as soon as that comes: it waits
 * for it, but not for long.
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
    const isAbove = (one: HTMLElement) =>
      page?.contains(one) &&
      Boolean(own.compareDocumentPosition(one) & Node.DOCUMENT_POSITION_PRECEDING)
    return [...skeletons].some(isAbove)
  })
}
