import { computed, onBeforeUnmount, ref, watch, type Ref } from 'vue'
import { scrollMotion } from '@/core/router/scroll'
import { hasSharedComponent } from '@/core/modules/shared-components'

/**
 * For the button that leads to the review at the foot of a page: `isAway` while nothing of the review
 * is on screen. Before that is known, and where there is no review, the button stays away.
 */
export function useReviewInView(block: Readonly<Ref<HTMLElement | null>>) {
  const isInView = ref(true)
  const observer = new IntersectionObserver((entries) => {
    isInView.value = entries.at(-1)!.isIntersecting
  })
  watch(block, (now, before) => {
    if (before) observer.unobserve(before)
    if (now) observer.observe(now)
    else isInView.value = true
  })
  onBeforeUnmount(() => observer.disconnect())

  return {
    isAway: computed(() => hasSharedComponent('review-block') && !isInView.value),
    show: () => block.value?.scrollIntoView({ behavior: scrollMotion() }),
  }
}
