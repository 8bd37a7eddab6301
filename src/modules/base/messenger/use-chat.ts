import { computed, ref, watch } from 'vue'
import { discardArrived } from '@/core/offline/unsent-items'
import { sendQuery } from '@/core/offline/send-query'
import { usePlatformStore } from '@/core/portal/platform'
import { useIsMounted } from '@/core/router/is-mounted'
import { currentUserId } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import { throttle } from '@/core/throttle'
import { usePageLoad } from '@/patterns/record/use-page-load'
import { firstUnread, type MessengerMessage } from './chat'
import { outgoingTo } from './outbox'
import { findChat, useMessengerStore } from './store'
import { useEventStream } from './streams'
import { useMessengerWindow } from './window'

/** The chat that the window shows: loaded messages at once, then the portal's answer and live events. */
export function useChat(isScrolledUp: () => boolean) {
  const messenger = useMessengerStore()
  const platform = usePlatformStore()
  const { userId, chatId: requestedId, options, linkedMessageId } = useMessengerWindow()

  /** A chat that is opened by its user gets its id with the answer. */
  const loadedId = ref(requestedId)
  const chat = computed(() => findChat({ userId, chatId: loadedId.value }))
  const chatId = computed(() => chat.value?.id)
  const page = computed(() => messenger.pages[String(chatId.value)])
  const isLoaded = ref(false)
  /** The first message that was unread when the chat was opened. */
  const unreadFrom = ref<Id>()
  /** The message at which the chat opens; undefined for its end. */
  const start = computed(() => (isLoaded.value ? (linkedMessageId ?? unreadFrom.value) : undefined))

  const outgoing = computed(() => outgoingTo(chatId.value))
  watch(
    page,
    (loaded) => loaded?.hasLast && discardArrived(outgoing.value, [[...loaded.items].reverse()]),
  )

  const load = (part: Parameters<typeof messenger.getUserChat>[0]) =>
    sendQuery('get', messenger.getUserChat, { chatId: chatId.value, ...part })
  const markAllRead = async () => {
    if (chatId.value !== undefined) await messenger.readMessages(chatId.value).catch(() => {})
  }

  const readNew = throttle(async () => {
    const isTheirs = ({ author }: MessengerMessage) => !sameId(author.id, currentUserId())
    const last = page.value?.items.filter(isTheirs).at(-1)
    if (isLoaded.value && last?.read === false) await markAllRead()
  }, 2000)

  const isMounted = useIsMounted()
  const { hasFailed, refusal, refresh } = usePageLoad(
    async () => {
      const request = { userId, chatId: requestedId, keepsPosition: isScrolledUp, ...options }
      loadedId.value = (await load(request)).id
      // The user hasn't seen its messages.
      if (!isMounted()) return
      if (chat.value?.new) unreadFrom.value = firstUnread(page.value!.items, currentUserId())
      isLoaded.value = true
      void markAllRead()
    },
    { isInWindow: true, hasContent: () => page.value !== undefined },
  )

  useEventStream(
    () =>
      isLoaded.value ? `${platform.baseUrl}/messenger/chat/${String(chatId.value)}` : undefined,
    {
      // Messages may have arrived between loading the chat and opening the stream.
      opened() {
        const isAtEnd = () => page.value?.hasLast === true
        if (isAtEnd()) load({ isCurrent: isAtEnd, keepsPosition: () => true }).catch(() => {})
      },
      event: (name, data) => messenger.handleEvent(chatId.value!, name, data),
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
    refusal,
    refresh,
    readNew,
    loadOlder: () => load({ message: page.value?.items[0]?.id, pointer: 'back' }),
    async loadNewer() {
      await load({ message: page.value?.items.at(-1)?.id, pointer: 'front' })
      await markAllRead()
    },
    loadAround: (message: Id, isCurrent: () => boolean) =>
      load({ message, pointer: 'both', isCurrent }),
    loadLatest: (isCurrent: () => boolean) => load({ isCurrent }),
  }
}
