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
  /** Where the reader wants to be: a way that is still loading ends with the next one. */
  const ways = latest()

  /** Away from the end, as the reader sees it. */
  const isScrolledUp = ref(false)
  function distances() {
    const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = area.value ?? {}
    return {
      above: scrollTop,
      below: scrollHeight - clientHeight - scrollTop,
      height: clientHeight,
    }
  }
  /** How far the reader has gone from the end they follow, and where they were then. */
  let gap = 0
  let seenAt = 0
  let isFollowing = true
  function note(hasLast = page().hasLast) {
    seenAt = area.value?.scrollTop ?? 0
    isScrolledUp.value = gap >= 100
    isFollowing = hasLast && !isScrolledUp.value
  }
  /** What was in view when the reader last scrolled, and how much of it had gone above the edge. */
  let seen: { message: Element; share: number } | undefined
  function remember() {
    const message = findRead()
    if (!message || !area.value) return
    const { top, height } = message.getBoundingClientRect()
    seen = { message, share: (topOf(area.value) - top) / height }
  }
  let width = 0
  /** On a phone that is turned messages get other heights: what was read comes back into view. */
  function keepWhenTurned() {
    if (!area.value || area.value.clientWidth === width) return
    width = area.value.clientWidth
    if (isFollowing || !seen?.message.isConnected) return
    const { top, height } = seen.message.getBoundingClientRect()
    area.value.scrollTop += top + seen.share * height - topOf(area.value)
  }

  /**
   * Finds out where the reader is, before anything is decided by it: the browser may tell later that they
   * have scrolled. What has come below takes nobody away from the end that they follow.
   */
  function measure(hasLast?: boolean) {
    keepWhenTurned()
    const { above, below } = distances()
    gap = isFollowing ? Math.max(0, Math.min(below, gap + seenAt - above)) : below
    note(hasLast)
  }
  function take(scroll: () => unknown) {
    scroll()
    gap = distances().below
    note()
  }
  const toEnd = () => take(() => area.value?.scrollTo(0, area.value.scrollHeight))

  const blocks = shallowRef<MessageBlock[]>([])
  /** The oldest block that is drawn. */
  const from = ref<Id>()
  const start = computed(() => blocks.value.findIndex(({ key }) => key === from.value))
  watch(
    page,
    ({ items }, before) => {
      measure(before?.hasLast)
      // Whoever is near the end sees what comes there.
      if (items.at(-1)?.id !== before?.items.at(-1)?.id) gap = 0
      blocks.value = intoBlocks(items, blocks.value)
      // Another part of the chat begins with its end.
      if (start.value < 0) from.value = (blocks.value.at(-atFirst) ?? blocks.value[0])?.key
    },
    { immediate: true },
  )
  const sections = computed<MessageSection[]>((earlier) =>
    intoSections(blocks.value.slice(Math.max(0, start.value)), earlier),
  )

  const isLoadingOlder = ref(false)
  const isLoadingNewer = ref(false)
  /** A page that didn't come is asked for again once the reader scrolls on. */
  let hasFailed = false

  let reach = ahead.scrolling
  let pause: ReturnType<typeof setTimeout> | undefined
  function scrolled() {
    hasFailed = false
    measure()
    remember()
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
      from.value = blocks.value[Math.max(0, start.value - 1)]?.key
      await nextTick()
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
   * stand elsewhere for Safari than for the reader. Nothing else runs between the two looks at it, or a
   * reader who scrolls just then would be taken back.
   */
  let read: Element | undefined
  let place = 0
  const topOf = (part: Element) => part.getBoundingClientRect().top
  function findRead() {
    const edge = area.value ? topOf(area.value) : 0
    const inView = (part: Element) => part.getBoundingClientRect().bottom > edge
    const stretch = [...(area.value?.querySelectorAll('.message-section') ?? [])].find(inView)
    return [...(stretch?.querySelectorAll('[data-message]') ?? [])].find(inView)
  }
  watch(sections, () => {
    read = findRead()
    place = read ? topOf(read) : 0
  })
  watch(
    sections,
    () => {
      if (!area.value || !read?.isConnected) return
      const grown = topOf(read) - place
      area.value.scrollTop += grown
      seenAt += grown
    },
    { flush: 'post' },
  )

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
    if (at <= start.value) from.value = blocks.value[Math.max(0, at - 3)]!.key
    await nextTick()
    take(() => findMessage(id)?.scrollIntoView({ block }))
  }

  /** Where an opened chat begins. Whoever reads further up by then stays there. */
  function begin(id: Id, block: ScrollLogicalPosition) {
    measure()
    if (!isScrolledUp.value) void show(id, block)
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
    await nextTick()
    toEnd()
  }

  /** Whoever is about to write sees what was written last, unless they are reading further up. */
  function keepToBottom() {
    measure()
    if (!isScrolledUp.value) void scrollToBottom()
  }

  /** New messages, the keyboard, a growing field: the end stays where it was for those who follow it. */
  const resized = new ResizeObserver(() => {
    measure()
    if (!isFollowing || !area.value) return
    area.value.scrollTop += distances().below - gap
    note()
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
    begin,
    showOrLoad,
    stay: ways.drop,
    scrollToBottom,
    keepToBottom,
  }
}
