import { nextTick, onBeforeUnmount, ref, type Ref } from 'vue'
import { scrollAreaOf } from './scroll-area'

/** Time of a long press, in milliseconds. A finger that moves before that scrolls the page. */
const longPress = 250
/** Distance from an edge within which dragging scrolls the area, in pixels. */
const edge = 100

/**
 * Sorts rows by dragging: by their handle, or anywhere after a long press. Also by the arrow keys on the
 * handle. Rows in `list`, which is positioned, are marked `data-row`, their handles `data-handle`.
 */
export function useDragOrder<T>({
  list,
  items,
  sorted,
}: {
  list: Readonly<Ref<HTMLElement | null>>
  items: Ref<T[]>
  /** Called after a row was moved. */
  sorted: (item: T) => void
}) {
  const dragged = ref<T>()
  let end: (() => void) | undefined
  onBeforeUnmount(() => end?.())

  const rows = () => [...(list.value?.querySelectorAll<HTMLElement>('[data-row]') ?? [])]

  function move(from: number, to: number) {
    const order = [...items.value]
    order.splice(to, 0, ...order.splice(from, 1))
    items.value = order
  }

  /** Begins to drag after a long press, or after a small movement with a mouse or on the handle. */
  function press(event: PointerEvent, index: number) {
    if (event.button !== 0 || end || !(event.target instanceof Element)) return
    const needsLongPress = event.pointerType !== 'mouse' && !event.target.closest('[data-handle]')
    const stop = new AbortController()
    const timer = needsLongPress ? setTimeout(() => startDrag(event, index), longPress) : undefined
    end = () => {
      clearTimeout(timer)
      stop.abort()
      end = undefined
    }
    const options = { signal: stop.signal }
    const moved = ({ clientX, clientY }: PointerEvent) => {
      if (Math.hypot(clientX - event.clientX, clientY - event.clientY) < 6) return
      if (needsLongPress) end?.()
      else startDrag(event, index)
    }
    addEventListener('pointermove', moved, options)
    addEventListener('pointerup', () => end?.(), options)
    addEventListener('pointercancel', () => end?.(), options)
  }

  function startDrag(event: PointerEvent, index: number) {
    end?.()
    const [area, row] = [list.value, rows()[index]]
    if (!area || !row) return
    const before = items.value
    const item = before[index]!
    const box = row.getBoundingClientRect()
    const copy = copyOf(row, box)
    let y = event.clientY
    dragged.value = item

    const moveCopy = () => {
      const distance = y - event.clientY
      copy.style.translate = `0 ${distance}px`
      const middle = box.top + box.height / 2 + distance - area.getBoundingClientRect().top
      const from = items.value.indexOf(item)
      const to = indexAt(middle, box.height / 3, from, rows())
      if (to !== from) move(from, to)
    }
    const stopScrolling = scrollAtEdges(scrollAreaOf(area), () => y, moveCopy)

    const stop = new AbortController()
    end = () => {
      stopScrolling()
      stop.abort()
      copy.remove()
      dragged.value = undefined
      end = undefined
    }
    // The list captures the pointer, as the row's element moves while it is dragged.
    area.setPointerCapture(event.pointerId)
    const on = (name: 'pointermove' | 'pointerup' | 'pointercancel', run: (y: number) => void) =>
      area.addEventListener(name, ({ clientY }) => run(clientY), { signal: stop.signal })
    on('pointermove', (to) => {
      y = to
      moveCopy()
    })
    on('pointerup', () => {
      end?.()
      if (items.value.some((other, place) => other !== before[place])) sorted(item)
    })
    on('pointercancel', () => {
      end?.()
      items.value = before
    })
  }

  /** The page must not scroll while a row is dragged. */
  function touchMove(event: TouchEvent) {
    if (dragged.value !== undefined && event.cancelable) event.preventDefault()
  }

  async function pressKey(event: KeyboardEvent, index: number) {
    if (!(event.target instanceof Element && event.target.closest('[data-handle]'))) return
    const to = index + ({ ArrowUp: -1, ArrowDown: 1 }[event.key] ?? 0)
    if (to === index) return
    event.preventDefault()
    if (to < 0 || to >= items.value.length) return
    put(index, to)
    await nextTick()
    rows()[to]?.querySelector<HTMLElement>('[data-handle]')?.focus()
  }

  function put(from: number, to: number) {
    move(from, to)
    sorted(items.value[to]!)
  }

  return { dragged, press, touchMove, pressKey, put }
}

/**
 * The new index of a dragged row, by the position of its middle. It takes another row's place when their middles
 * are closer than `reach`, so that a row put exactly over another one doesn't return.
 */
function indexAt(
  middle: number,
  reach: number,
  from: number,
  rows: readonly HTMLElement[],
): number {
  const middleOf = (row: HTMLElement) => row.offsetTop + row.offsetHeight / 2
  let to = from
  while (to + 1 < rows.length && middle + reach > middleOf(rows[to + 1]!)) to++
  while (to > 0 && middle - reach < middleOf(rows[to - 1]!)) to--
  return to
}

/** A copy of the row that follows the pointer. */
function copyOf(row: HTMLElement, { top, left, width, height }: DOMRect): HTMLElement {
  const copy = row.cloneNode(true) as HTMLElement
  copy.inert = true
  copy.classList.add('qv-dragged-copy')
  Object.assign(copy.style, {
    top: `${top}px`,
    left: `${left}px`,
    width: `${width}px`,
    height: `${height}px`,
  })
  document.body.append(copy)
  return copy
}

/** Scrolls while the pointer is near an edge. */
function scrollAtEdges(area: Element, pointer: () => number, scrolled: () => void): () => void {
  const isPage = area === document.scrollingElement
  let frame = requestAnimationFrame(function scrollOn() {
    const { top, bottom } = isPage ? { top: 0, bottom: innerHeight } : area.getBoundingClientRect()
    const pull = Math.min(0, pointer() - top - edge) + Math.max(0, pointer() - bottom + edge)
    if (pull) {
      area.scrollTop += Math.max(-edge, Math.min(edge, pull)) / 8
      scrolled()
    }
    frame = requestAnimationFrame(scrollOn)
  })
  return () => cancelAnimationFrame(frame)
}
