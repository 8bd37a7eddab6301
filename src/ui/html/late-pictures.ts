import { onBeforeUnmount, onMounted, onUpdated, type Ref } from 'vue'
import { isReturn } from '@/core/router/go-back'
import { scrollAreaOf } from '@/ui/lists/scroll-area'

/**
 * Keeps the text that is being read at its place when a picture above it loads. Browsers do that themselves, except
 * Safari.
 */
export function useLatePictures(text: Readonly<Ref<HTMLElement | null>>): void {
  // The scroll position that "back" restores includes the pictures.
  if ('overflowAnchor' in document.documentElement.style || isReturn()) return
  const heights = new Map<Element, number>()
  const observer = new ResizeObserver((changes) => {
    for (const { target: picture } of changes) {
      const paragraph = picture.closest('p, li, td, figure, div') ?? picture
      const { height } = paragraph.getBoundingClientRect()
      const formerHeight = heights.get(paragraph) ?? height
      const shown = picture.getBoundingClientRect()
      // The rest is another picture's, or that of a section which was opened.
      const growth = Math.min(height - formerHeight, shown.height)
      heights.set(paragraph, formerHeight + growth)
      if (growth === 0) continue
      observer.unobserve(picture)
      const area = scrollAreaOf(paragraph)
      if (shown.bottom - growth <= area.getBoundingClientRect().top) area.scrollTop += growth
    }
  })
  function observe() {
    for (const picture of text.value?.querySelectorAll('img') ?? [])
      if (!picture.complete) observer.observe(picture)
  }
  onMounted(observe)
  onUpdated(observe)
  onBeforeUnmount(() => observer.disconnect())
}
