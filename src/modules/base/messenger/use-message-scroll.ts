import { computed, nextTick, onMounted, ref, shallowRef, watch, type Ref } from 'vue'
import { whenIdle } from '@/core/idle'
import type { Id } from '@/core/store/entities'
import { intoBlocks, type MessageBlock } from './blocks'
import { isSame, type MessagePage } from './chat'

interface Loads {
  loadOlder: () => Promise<unknown>
  loadNewer: () => Promise<unknown>
  loadAround: (message: Id) => Promise<unknown>
  loadLatest: () => Promise<unknown>
}

/** So many blocks are drawn at once; the others follow as one scrolls up to them. */
const atFirst = 4
/** How far ahead messages are drawn and loaded, in heights of the area. */
const ahead = { older: 3, newer: 1 }

/**
 * The scroll area of a chat. It is turned upside down (`column-reverse`): its zero is the end of the
 * chat, so older messages push nothing away and new ones show by themselves. Only what comes below a
 * reader who has scrolled up needs correcting.
 */
export function useMessageScroll(
  area: Readonly<Ref<HTMLElement | null>>,
  page: () => MessagePage,
  loads: Loads,
) {
  const blocks = shallowRef<MessageBlock[]>([])
  watch(page, ({ items }) => (blocks.value = intoBlocks(items, blocks.value)), { immediate: true })

  /** The oldest block that is drawn. */
  const from = ref<Id>()
  const start = computed(() => {
    const known = blocks.value.findIndex(({ key }) => key === from.value)
    return known < 0 ? Math.max(0, blocks.value.length - atFirst) : known
  })
  const shown = computed(() => blocks.value.slice(start.value))

  const isScrolledUp = ref(false)
  const isLoadingOlder = ref(false)
  const isLoadingNewer = ref(false)
  /** A page that didn't come is asked for again once the reader scrolls on. */
  let hasFailed = false

  function distances() {
    const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = area.value ?? {}
    const end = Math.abs(scrollTop)
    return { end, start: scrollHeight - clientHeight - end, height: clientHeight }
  }

  function scrolled() {
    hasFailed = false
    isScrolledUp.value = distances().end >= 100
    fill()
  }

  let isFilling = false
  /** Draws and loads what the reader is about to reach. */
  function fill() {
    const { start: above, end: below, height } = distances()
    if (!height || hasFailed) return
    if (!page().hasLast && below < height * ahead.newer) void loadNewer()
    if (isFilling || above > height * ahead.older) return
    if (start.value === 0) return void loadOlder()
    isFilling = true
    whenIdle(async () => {
      from.value = blocks.value[Math.max(0, start.value - 1)]?.key
      await nextTick()
      isFilling = false
      fill()
    })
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
    // Those that come stay undrawn until they are needed.
    from.value = blocks.value[start.value]?.key
    void run(isLoadingOlder, loads.loadOlder)
  }
  const loadNewer = () => run(isLoadingNewer, loads.loadNewer)

  /** Messages that come below a reader who has scrolled up leave in place what is being read. */
  watch(
    () => [page(), page().items.at(-1)?.id] as const,
    async ([now, last], [before, formerLast]) => {
      if (isSame(last, formerLast)) return
      const isAtEnd = before.hasLast && distances().end < 100
      const mark = formerLast === undefined || isAtEnd ? null : findMessage(formerLast)
      const place = mark?.getBoundingClientRect().bottom ?? 0
      await nextTick()
      if (!area.value) return
      if (isAtEnd && now.hasLast) area.value.scrollTop = 0
      else if (mark?.isConnected) {
        area.value.scrollTop += mark.getBoundingClientRect().bottom - place
      }
    },
  )

  function findMessage(id: Id) {
    return area.value?.querySelector(`[data-message="${CSS.escape(String(id))}"]`)
  }

  /** Brings a loaded message into view, whether it is drawn yet or not. */
  async function show(id: Id, block: ScrollLogicalPosition) {
    const at = blocks.value.findIndex(({ messages }) =>
      messages.some((message) => isSame(message.id, id)),
    )
    if (at < 0) return
    if (at <= start.value) from.value = blocks.value[Math.max(0, at - 2)]!.key
    await nextTick()
    findMessage(id)?.scrollIntoView({ block })
  }

  async function showOrLoad(id: Id) {
    if (!page().items.some((message) => isSame(message.id, id))) await loads.loadAround(id)
    await nextTick()
    await show(id, 'center')
  }

  async function scrollToBottom() {
    if (!page().hasLast) await loads.loadLatest().catch(() => {})
    await nextTick()
    from.value = undefined
    if (area.value) area.value.scrollTop = 0
  }

  onMounted(fill)
  return {
    shown,
    isScrolledUp,
    isLoadingOlder,
    isLoadingNewer,
    scrolled,
    show,
    showOrLoad,
    scrollToBottom,
  }
}
