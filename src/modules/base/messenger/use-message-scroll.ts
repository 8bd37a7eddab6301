import {
  computed,
  nextTick,
  onBeforeUnmount,
  onMounted,
  ref,
  shallowRef,
  watch,
  type Ref,
} from 'vue'
import { whenIdle } from '@/core/idle'
import { latest } from '@/core/latest'
import { backoff } from '@/core/offline/backoff'
import { sameId, type Id } from '@/core/store/entities'
import { intoBlocks, intoSections, type MessageBlock, type MessageSection } from './blocks'
import type { MessagePage } from './chat'
import { findAnchor, restoreAnchor, type ScrollAnchor } from './scroll-anchor'

interface Loads {
  loadOlder: () => Promise<unknown>
  loadNewer: () => Promise<unknown>
  loadAround: (message: Id, isCurrent: () => boolean) => Promise<unknown>
  loadLatest: (isCurrent: () => boolean) => Promise<unknown>
}

/** Blocks drawn when a chat opens. Older ones are drawn as the reader scrolls up to them. */
const initialBlocks = 6
/**
 * How far from the view messages are drawn and loaded, in heights of the view: older ones while the
 * reader scrolls and once they pause, and newer ones.
 */
const ahead = { scrolling: 1.5, resting: 5, newer: 1 }

/**
 * The scroll area of a chat. It follows the end while the reader is there. Once they have scrolled up,
 * the messages in view stay in place, whatever is added above or below.
 */
export function useMessageScroll(
  area: Readonly<Ref<HTMLElement | null>>,
  page: () => MessagePage,
  loads: Loads,
) {
  // Position

  /** The reader has left the end of the loaded messages. */
  const isScrolledUp = ref(false)
  /** The reader is at the end of the chat: new messages scroll into view. */
  let isFollowing = true
  /** How far the reader has scrolled up from the end. Messages added below a reader at the end don't count. */
  let scrolledUpBy = 0
  let lastScrollTop = 0
  let lastWidth = 0
  /** The first message in view after the last scrolling. */
  let lastAnchor: ScrollAnchor | undefined

  function distances() {
    const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = area.value ?? {}
    return {
      above: scrollTop,
      below: scrollHeight - clientHeight - scrollTop,
      height: clientHeight,
    }
  }

  function updateState(hasLast = page().hasLast) {
    lastScrollTop = area.value?.scrollTop ?? 0
    isScrolledUp.value = scrolledUpBy >= 100
    isFollowing = hasLast && !isScrolledUp.value
  }

  /** Call before any decision by the position: the browser's scroll event may still be to come. */
  function measure(hasLast?: boolean) {
    restoreAfterRotation()
    const { above, below } = distances()
    scrolledUpBy = isFollowing
      ? Math.max(0, Math.min(below, scrolledUpBy + lastScrollTop - above))
      : below
    updateState(hasLast)
  }

  /** Turning the phone changes the heights of all messages. */
  function restoreAfterRotation() {
    if (!area.value || area.value.clientWidth === lastWidth) return
    lastWidth = area.value.clientWidth
    if (!isFollowing) restoreAnchor(area.value, lastAnchor)
  }

  /** Scrolls for the reader: the new position counts as theirs. */
  function scrollByApp(scroll: () => unknown) {
    scroll()
    scrolledUpBy = distances().below
    updateState()
  }

  // Drawing

  const blocks = shallowRef<MessageBlock[]>([])
  /** The key of the oldest block that is drawn. */
  const firstDrawn = ref<Id>()
  const firstDrawnIndex = computed(() =>
    blocks.value.findIndex(({ key }) => key === firstDrawn.value),
  )
  const sections = computed<MessageSection[]>((earlier) =>
    intoSections(blocks.value.slice(Math.max(0, firstDrawnIndex.value)), earlier),
  )
  watch(
    page,
    ({ items }, before) => {
      measure(before?.hasLast)
      // A reader near the end is taken to the new message.
      if (items.at(-1)?.id !== before?.items.at(-1)?.id) scrolledUpBy = 0
      blocks.value = intoBlocks(items, blocks.value)
      // Another part of the chat was loaded: draw its end.
      if (firstDrawnIndex.value < 0) {
        firstDrawn.value = (blocks.value.at(-initialBlocks) ?? blocks.value[0])?.key
      }
    },
    { immediate: true },
  )

  // Scroll anchoring. The position is read right before the page is updated and restored right after: an
  // older one would undo the reader's scrolling since then.
  let anchor: ScrollAnchor | undefined
  watch(sections, () => (anchor = area.value ? findAnchor(area.value) : undefined))
  watch(
    sections,
    () => {
      if (area.value) lastScrollTop += restoreAnchor(area.value, anchor)
    },
    { flush: 'post' },
  )

  // Loading

  const isLoadingOlder = ref(false)
  const isLoadingNewer = ref(false)
  /** A page that failed is requested again when the reader scrolls on, or by itself: at the top nothing scrolls. */
  let hasFailed = false
  const retry = backoff({ first: 5000, longest: 60_000 })
  let isDrawing = false
  let drawAhead = ahead.scrolling
  let pause: ReturnType<typeof setTimeout> | undefined

  function onScroll() {
    hasFailed = false
    measure()
    lastAnchor = area.value ? findAnchor(area.value) : undefined
    drawAhead = ahead.scrolling
    fillAhead()
    clearTimeout(pause)
    pause = setTimeout(() => {
      if (isScrolledUp.value) drawAhead = ahead.resting
      fillAhead()
    }, 150)
  }

  /** Draws and loads the messages that the reader is about to reach. */
  function fillAhead() {
    const { above, below, height } = distances()
    if (!height || hasFailed) return
    if (!page().hasLast && below < height * ahead.newer) void load(isLoadingNewer, loads.loadNewer)
    if (isDrawing || above > height * drawAhead) return
    if (firstDrawnIndex.value > 0) drawOlderBlock()
    else if (!page().hasFirst && page().items.length > 0) void load(isLoadingOlder, loads.loadOlder)
  }

  function drawOlderBlock() {
    isDrawing = true
    whenIdle(async () => {
      firstDrawn.value = blocks.value[Math.max(0, firstDrawnIndex.value - 1)]?.key
      await nextTick()
      isDrawing = false
      fillAhead()
    })
  }

  function loadAgain() {
    hasFailed = false
    fillAhead()
  }

  async function load(isLoading: Ref<boolean>, loadPage: () => Promise<unknown>) {
    if (isLoading.value) return
    isLoading.value = true
    try {
      await loadPage()
      retry.reset()
    } catch {
      hasFailed = true
      retry.again(loadAgain)
    }
    isLoading.value = false
    await nextTick()
    fillAhead()
  }

  // After a lost connection there may be messages between the loaded ones and the newest.
  watch(
    () => page().hasLast,
    (hasLast) => {
      if (!hasLast) loadAgain()
    },
    { flush: 'post' },
  )

  // Jumps

  /** A newer jump cancels one that is still loading its messages. */
  const jumps = latest()

  /** Scrolls to a loaded message and draws it first, if necessary. */
  async function showMessage(id: Id, block: ScrollLogicalPosition) {
    const index = blocks.value.findIndex(({ messages }) =>
      messages.some((message) => sameId(message.id, id)),
    )
    if (index < 0) return
    if (index <= firstDrawnIndex.value) firstDrawn.value = blocks.value[Math.max(0, index - 3)]!.key
    await nextTick()
    const selector = `[data-message="${CSS.escape(String(id))}"]`
    scrollByApp(() => area.value?.querySelector(selector)?.scrollIntoView({ block }))
  }

  /** Scrolls to the message at which the chat opens, unless the reader has scrolled up meanwhile. */
  function startAt(id: Id, block: ScrollLogicalPosition) {
    measure()
    if (!isScrolledUp.value) void showMessage(id, block)
  }

  async function jumpTo(id: Id) {
    const isCurrent = jumps.start()
    if (!page().items.some((message) => sameId(message.id, id)))
      await loads.loadAround(id, isCurrent)
    await nextTick()
    if (isCurrent()) await showMessage(id, 'center')
  }

  const scrollToEnd = () => scrollByApp(() => area.value?.scrollTo(0, area.value.scrollHeight))

  async function scrollToBottom() {
    const isCurrent = jumps.start()
    isScrolledUp.value = false
    if (!page().hasLast) await loads.loadLatest(isCurrent).catch(() => {})
    if (!isCurrent()) return
    await nextTick()
    scrollToEnd()
  }

  /** For a focused field: shows the last message, unless the reader has scrolled up. */
  function keepToBottom() {
    measure()
    if (!isScrolledUp.value) void scrollToBottom()
  }

  /** Follows the end when messages arrive, the keyboard opens or the field grows. */
  const resizeObserver = new ResizeObserver(() => {
    measure()
    if (!isFollowing || !area.value) return
    area.value.scrollTop += distances().below - scrolledUpBy
    updateState()
  })
  onMounted(() => {
    scrollToEnd()
    fillAhead()
    resizeObserver.observe(area.value!)
    resizeObserver.observe(area.value!.firstElementChild!)
  })
  onBeforeUnmount(() => {
    clearTimeout(pause)
    retry.stop()
    resizeObserver.disconnect()
  })

  return {
    sections,
    isScrolledUp,
    isLoadingOlder,
    isLoadingNewer,
    onScroll,
    startAt,
    jumpTo,
    cancelJump: jumps.drop,
    scrollToBottom,
    keepToBottom,
  }
}
