import { onBeforeUnmount } from 'vue'
import { whenIdle } from '@/core/idle'
import { scrollAreaOf } from './scroll-area'

/** Items are rendered this far beyond the screen, in screen heights. */
const screensAhead = 2
/** So many items stay rendered after they have left that range: users scroll back and forth. */
const keepRendered = 30

type Listener = (isNear: boolean, isInView: boolean) => void

/**
 * Tells the items of a virtual list when to render and when to be empty. Items outside the screen wait for
 * idle moments, one at a time.
 */
export function useViewportObserver() {
  const listeners = new Map<Element, Listener>()
  /** Rendered items. */
  const rendered = new Set<Element>()
  /** Rendered items that are out of range, the earliest first. */
  const left = new Set<Element>()
  /** To be rendered (true) or emptied (false) in an idle moment. */
  const waiting = new Map<Element, boolean>()
  let observers: IntersectionObserver[] = []
  let isWorking = false

  function notify(item: Element, isNear: boolean, isInView = false) {
    waiting.delete(item)
    if (isNear) rendered.add(item)
    else rendered.delete(item)
    listeners.get(item)?.(isNear, isInView)
  }

  function work() {
    if (isWorking || waiting.size === 0) return
    isWorking = true
    whenIdle(() => {
      isWorking = false
      const [next] = waiting
      if (next) notify(...next)
      work()
    })
  }

  function update(entries: IntersectionObserverEntry[]) {
    for (const { target, isIntersecting } of entries) {
      waiting.delete(target)
      left.delete(target)
      if (!isIntersecting) {
        if (rendered.has(target)) left.add(target)
      } else if (!rendered.has(target)) waiting.set(target, true)
    }
    for (const item of [...left].slice(0, -keepRendered)) {
      left.delete(item)
      waiting.set(item, false)
    }
    work()
  }

  /** An item may come into view while it waits: by fast scrolling, or when those above turn out lower. */
  function renderInView(entries: IntersectionObserverEntry[]) {
    for (const { target, isIntersecting } of entries) {
      if (isIntersecting && !rendered.has(target)) notify(target, true, true)
    }
  }

  let isStarting = false
  async function start(item: Element) {
    if (isStarting) return
    isStarting = true
    // `rootMargin` works only with the scrolling element as root. The framework creates it a little later.
    const content = item.closest('ion-content')
    const page = await content?.getScrollElement()
    if (listeners.size === 0) return
    const found = scrollAreaOf(item)
    // While the side menu closes, the page's area doesn't scroll, and `scrollAreaOf` finds one outside it.
    const root = page && !content?.contains(found) ? page : found
    const rootMargin = `${screensAhead * 100}% 0px`
    observers = [
      new IntersectionObserver(renderInView, { root }),
      new IntersectionObserver(update, { root, rootMargin }),
    ]
    for (const element of listeners.keys()) observe(element)
  }

  const observe = (item: Element) => observers.forEach((observer) => observer.observe(item))

  onBeforeUnmount(() => {
    listeners.clear()
    for (const observer of observers) observer.disconnect()
  })

  return {
    add(item: Element, listener: Listener): void {
      listeners.set(item, listener)
      if (observers.length > 0) observe(item)
      else void start(item)
    },
    remove(item: Element): void {
      listeners.delete(item)
      for (const items of [rendered, left, waiting]) items.delete(item)
      for (const observer of observers) observer.unobserve(item)
    },
  }
}

export type ViewportObserver = ReturnType<typeof useViewportObserver>
