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
import { sameId, type Id } from '@/core/store/entities'
import { intoBlocks, intoSections, type MessageBlock, type MessageSection } from './blocks'
import type { MessagePage } from './chat'

interface Loads {
  loadOlder: () => Promise<unknown>
  loadNewer: () => Promise<unknown>
  loadAround: (message: Id, isWanted: () => boolean) => Promise<unknown>
  loadLatest: (isWanted: () => boolean) => Promise<unknown>
}

/** So many blocks are drawn at once; the others follow as one scrolls up to them. */
const atFirst = 6
/**
 * How far ahead messages are drawn and loaded, in heights of the area: little while the reader scrolls,
 * more as soon as they pause.
 */
const ahead = { scrolling: 1.5, resting: 5, newer: 1 }

/**
 * The scroll area of a chat. It stays at the end while the reader is there; whoever has scrolled up
 * keeps in view what they read, whatever comes above or below it.
 */
export function useMessageScroll(
  area: Readonly<Ref<HTMLElement | null>>,
  page: () => MessagePage,
  loads: Loads,
) {
  /** Counts the places that the reader was taken to: what was measured before means nothing after. */
  let jumps = 0
  /** Where the reader wants to be: a way that is still loading ends with the next one. */
  const ways = latest()

  const blocks = shallowRef<MessageBlock[]>([])
  /** The oldest block that is drawn. */
  const from = ref<Id>()
  const start = computed(() => blocks.value.findIndex(({ key }) => key === from.value))
  watch(
    page,
    ({ items }) => {
      // Older messages may take the date from above those of the same day.
      void keepPlace(() => (blocks.value = intoBlocks(items, blocks.value)))
      // Another part of the chat begins with its end.
      if (start.value < 0) from.value = (blocks.value.at(-atFirst) ?? blocks.value[0])?.key
    },
    { immediate: true },
  )
  const sections = computed<MessageSection[]>((earlier) =>
    intoSections(blocks.value.slice(Math.max(0, start.value)), earlier),
  )

  /** Away from the end, as the reader sees it. */
  const isScrolledUp = ref(false)
  const isLoadingOlder = ref(false)
  const isLoadingNewer = ref(false)
  /** A page that didn't come is asked for again once the reader scrolls on. */
  let hasFailed = false

  function distances() {
    const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = area.value ?? {}
    return {
      above: scrollTop,
      below: scrollHeight - clientHeight - scrollTop,
      height: clientHeight,
    }
  }
  /** How far down the end was when it was last in view: above that only the reader goes. */
  let restedAt = 0
  function toEnd() {
    if (!area.value) return
    area.value.scrollTop = area.value.scrollHeight
    restedAt = area.value.scrollTop
  }

  let reach = ahead.scrolling
  let pause: ReturnType<typeof setTimeout> | undefined
  function scrolled() {
    hasFailed = false
    const { above, below } = distances()
    // What has just come below takes nobody away from the end: they are about to follow it.
    const hasLeft = isScrolledUp.value || !page().hasLast || above < restedAt
    isScrolledUp.value = hasLeft && below >= 100
    if (!isScrolledUp.value) restedAt = above
    reach = ahead.scrolling
    fill()
    clearTimeout(pause)
    pause = setTimeout(() => {
      if (isScrolledUp.value) reach = ahead.resting
      fill()
    }, 150)
  }

  let isFilling = false
  /** Draws and loads what the reader is about to reach. */
  function fill() {
    const { above, below, height } = distances()
    if (!height || hasFailed) return
    if (!page().hasLast && below < height * ahead.newer) void run(isLoadingNewer, loads.loadNewer)
    if (isFilling || above > height * reach) return
    if (start.value <= 0) return loadOlder()
    isFilling = true
    whenIdle(async () => {
      await keepPlace(() => (from.value = blocks.value[Math.max(0, start.value - 1)]?.key))
      isFilling = false
      fill()
    })
  }

  // More has come than the reader's part of the chat joins on to.
  watch(
    () => page().hasLast,
    (isEnd) => {
      if (isEnd) return
      // The portal has answered: what the network lost before can be asked for again.
      hasFailed = false
      fill()
    },
    { flush: 'post' },
  )

  /**
   * What changes above pushes nothing away. It goes by a message in view: those of a stretch that rests
   * stand elsewhere for Safari than for the reader.
   */
  async function keepPlace(change: () => void) {
    const edge = area.value?.getBoundingClientRect().top ?? 0
    const inView = (part: Element) => part.getBoundingClientRect().bottom > edge
    const stretch = [...(area.value?.querySelectorAll('.message-section') ?? [])].find(inView)
    const read = [...(stretch?.querySelectorAll('[data-message]') ?? [])].find(inView)
    const place = read?.getBoundingClientRect().top ?? 0
    const before = jumps
    change()
    await nextTick()
    if (!area.value || !read?.isConnected || jumps !== before) return
    const grown = read.getBoundingClientRect().top - place
    area.value.scrollTop += grown
    // Or whoever has just scrolled up would seem to be below the end.
    restedAt += grown
  }

  async function run(isLoading: Ref<boolean>, load: () => Promise<unknown>) {
    if (isLoading.value) return
    isLoading.value = true
    await load().catch(() => (hasFailed = true))
    isLoading.value = false
    await nextTick()
    fill()
  }
  function loadOlder() {
    if (page().hasFirst || page().items.length === 0) return
    void run(isLoadingOlder, loads.loadOlder)
  }

  function findMessage(id: Id) {
    return area.value?.querySelector(`[data-message="${CSS.escape(String(id))}"]`)
  }

  /** Brings a loaded message into view, whether it is drawn yet or not. */
  async function show(id: Id, block: ScrollLogicalPosition) {
    const at = blocks.value.findIndex(({ messages }) =>
      messages.some((message) => sameId(message.id, id)),
    )
    if (at < 0) return
    jumps += 1
    if (at <= start.value) from.value = blocks.value[Math.max(0, at - 3)]!.key
    await nextTick()
    restedAt = Infinity
    findMessage(id)?.scrollIntoView({ block })
  }

  async function showOrLoad(id: Id) {
    const isWanted = ways.start()
    if (!page().items.some((message) => sameId(message.id, id)))
      await loads.loadAround(id, isWanted)
    await nextTick()
    if (isWanted()) await show(id, 'center')
  }

  async function scrollToBottom() {
    const isWanted = ways.start()
    isScrolledUp.value = false
    if (!page().hasLast) await loads.loadLatest(isWanted).catch(() => {})
    if (!isWanted()) return
    jumps += 1
    await nextTick()
    toEnd()
  }

  /** New messages, the keyboard, a growing field: who was at the end stays there. */
  const resized = new ResizeObserver(() => {
    // Safari may tell of it before it tells that the reader has just scrolled up.
    const { above, below } = distances()
    const isLeaving = above < restedAt && below >= 100
    if (!isScrolledUp.value && !isLeaving && page().hasLast) toEnd()
  })
  onMounted(() => {
    toEnd()
    fill()
    resized.observe(area.value!)
    resized.observe(area.value!.firstElementChild!)
  })
  onBeforeUnmount(() => {
    clearTimeout(pause)
    resized.disconnect()
  })

  return {
    sections,
    isScrolledUp,
    isLoadingOlder,
    isLoadingNewer,
    scrolled,
    show,
    showOrLoad,
    stay: ways.drop,
    scrollToBottom,
  }
}
