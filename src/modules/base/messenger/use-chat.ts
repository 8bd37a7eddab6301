import { computed, ref, watch } from 'vue'
import { showLoadError } from '@/core/portal/show-error'
import { discardArrived } from '@/core/offline/own-queue'
import { onReconnect } from '@/core/offline/on-reconnect'
import { sendQuery } from '@/core/offline/send-query'
import { usePlatformStore } from '@/core/portal/platform'
import { currentUserId } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import { throttle } from '@/core/throttle'
import { firstUnread, type MessengerMessage } from './chat'
import { outgoingTo } from './outbox'
import { findChat, useMessengerStore } from './store'
import { useEventStream } from './streams'
import { useMessengerWindow } from './window'

/**
 * The chat that the window was asked for. What is known of it shows at once; the portal's answer and
 * its live events come to that.
 */
export function useChat(isReadingAbove: () => boolean) {
  const messenger = useMessengerStore()
  const platform = usePlatformStore()
  const { userId, chatId: wantedId, options, linked } = useMessengerWindow()

  /** A person's chat has an id of its own, which comes with it. */
  const knownId = ref(wantedId)
  const chat = computed(() => findChat({ userId, chatId: knownId.value }))
  const chatId = computed(() => chat.value?.id)
  const page = computed(() => messenger.pages[String(chatId.value)])
  const isLoaded = ref(false)
  const hasFailed = ref(false)
  /** Where the unread messages began when the chat was opened. */
  const unreadFrom = ref<Id>()
  /** Where the reader begins, if that isn't the end. */
  const start = computed(() => (isLoaded.value ? (linked ?? unreadFrom.value) : undefined))

  const outgoing = computed(() => outgoingTo(chatId.value))
  watch(page, (now) => now?.hasLast && discardArrived(outgoing.value, [[...now.items].reverse()]))

  const load = (part: Parameters<typeof messenger.getUserChat>[0]) =>
    sendQuery('get', messenger.getUserChat, { chatId: chatId.value, ...part })
  const read = async () => {
    if (chatId.value !== undefined) await messenger.readMessages(chatId.value).catch(() => {})
  }

  /** What has come while one looks at it. */
  const readNew = throttle(async () => {
    const isTheirs = ({ author }: MessengerMessage) => !sameId(author.id, currentUserId())
    const last = page.value?.items.filter(isTheirs).at(-1)
    if (isLoaded.value && last?.read === false) await read()
  }, 2000)

  async function open() {
    hasFailed.value = false
    try {
      knownId.value = (
        await load({ userId, chatId: wantedId, staysPut: isReadingAbove, ...options })
      ).id
      if (chat.value?.new) unreadFrom.value = firstUnread(page.value!.items, currentUserId())
      isLoaded.value = true
      void read()
    } catch (error) {
      hasFailed.value = true
      // Without anything to show the chat tells it in its own place.
      if (page.value) showLoadError(error)
    }
  }
  void open()
  onReconnect(() => isLoaded.value || open())

  useEventStream(
    () =>
      isLoaded.value ? `${platform.baseUrl}/messenger/chat/${String(chatId.value)}` : undefined,
    {
      // What came since the messages were asked for.
      opened() {
        const isAtEnd = () => page.value?.hasLast === true
        if (isAtEnd()) load({ isWanted: isAtEnd, staysPut: () => true }).catch(() => {})
      },
      event: (name, data) => messenger.takeEvent(chatId.value!, name, data),
    },
  )

  return {
    chat,
    page,
    outgoing,
    unreadFrom,
    start,
    isLoaded,
    hasFailed,
    open,
    readNew,
    loadOlder: () => load({ message: page.value?.items[0]?.id, pointer: 'back' }),
    async loadNewer() {
      await load({ message: page.value?.items.at(-1)?.id, pointer: 'front' })
      await read()
    },
    loadAround: (message: Id, isWanted: () => boolean) =>
      load({ message, pointer: 'both', isWanted }),
    loadLatest: (isWanted: () => boolean) => load({ isWanted }),
  }
}
