import { onBeforeUnmount } from 'vue'
import { whenIdle } from '@/core/idle'
import { scrollAreaOf } from './scroll-area'

/** How far beyond the screen items are drawn, in heights of it. */
const ahead = 2
/** So many stay drawn after the reader has left them: people go back and forth. */
const kept = 30

type Listener = (isNear: boolean, isInView: boolean) => void

/**
 * Tells the items of a long list when they come near the screen and when they have gone far from it.
 * What isn't in view yet waits for the phone's idle moments, one item at a time.
 */
export function useViewportObserver() {
  const listeners = new Map<Element, Listener>()
  /** Told that they are near. */
  const drawn = new Set<Element>()
  /** Drawn, but far by now, the longest left first. */
  const left = new Set<Element>()
  /** To be told in an idle moment. */
  const waiting = new Map<Element, boolean>()
  let observer: IntersectionObserver | undefined
  let isWorking = false

  function tell(item: Element, isNear: boolean, isInView = false) {
    waiting.delete(item)
    if (isNear) drawn.add(item)
    else drawn.delete(item)
    listeners.get(item)?.(isNear, isInView)
  }

  function work() {
    if (isWorking || waiting.size === 0) return
    isWorking = true
    whenIdle(() => {
      isWorking = false
      const [next] = waiting
      if (next) tell(...next)
      work()
    })
  }

  function update(entries: IntersectionObserverEntry[]) {
    for (const { target, isIntersecting, boundingClientRect: place } of entries) {
      waiting.delete(target)
      left.delete(target)
      if (!isIntersecting) {
        if (drawn.has(target)) left.add(target)
      } else if (!drawn.has(target)) {
        if (place.top < innerHeight && place.bottom > 0) tell(target, true, true)
        else waiting.set(target, true)
      }
    }
    for (const item of [...left].slice(0, -kept)) {
      left.delete(item)
      waiting.set(item, false)
    }
    work()
  }

  let isStarting = false
  async function start(item: Element) {
    if (isStarting) return
    isStarting = true
    // A margin only counts around the element that scrolls, which the framework brings a little later.
    const content = item.closest('ion-content')
    const page = await content?.getScrollElement()
    if (listeners.size === 0) return
    const found = scrollAreaOf(item)
    // While the menu closes, the page's area doesn't scroll, and one around it is found.
    const root = page && !content?.contains(found) ? page : found
    observer = new IntersectionObserver(update, { root, rootMargin: `${ahead * 100}% 0px` })
    for (const element of listeners.keys()) observer.observe(element)
  }

  onBeforeUnmount(() => {
    listeners.clear()
    observer?.disconnect()
  })

  return {
    add(item: Element, listener: Listener): void {
      listeners.set(item, listener)
      if (observer) observer.observe(item)
      else void start(item)
    },
    remove(item: Element): void {
      listeners.delete(item)
      for (const items of [drawn, left, waiting]) items.delete(item)
      observer?.unobserve(item)
    },
  }
}

export type ViewportObserver = ReturnType<typeof useViewportObserver>
