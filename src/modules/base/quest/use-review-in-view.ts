import { computed, onBeforeUnmount, ref, watch, type Ref } from 'vue'
import { leadTo } from '@/core/router/scroll'
import { hasSharedComponent } from '@/core/modules/shared-components'

/**
 * For the button that scrolls to the review at the end of a page: `isOutOfView` while the review isn't
 * visible. False if there is no review.
 */
export function useReviewInView(block: Readonly<Ref<HTMLElement | null>>) {
  const isInView = ref(true)
  const observer = new IntersectionObserver((entries) => {
    isInView.value = entries.at(-1)!.isIntersecting
  })
  watch(block, (element, previous) => {
    if (previous) observer.unobserve(previous)
    if (element) observer.observe(element)
    else isInView.value = true
  })
  onBeforeUnmount(() => observer.disconnect())

  return {
    isOutOfView: computed(() => hasSharedComponent('review-block') && !isInView.value),
    show: () => leadTo(block.value),
  }
}
