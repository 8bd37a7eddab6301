import type { NavigationGuard, RouteRecordRaw } from 'vue-router'

/** The messenger opens over the home page; the address itself is no page. */
const openMessenger: NavigationGuard = async ({ query }) => {
  const { useMessengerWindow } = await import('./window')
  const chatId = Number(query.chatId) || undefined
  const messageId = Number(query.messageId) || null
  void useMessengerWindow().open({
    chatId,
    chatData: { lastMessageId: messageId, new: messageId !== null },
  })
  return { name: 'dashboard' }
}

const address = { component: { render: () => null }, beforeEnter: openMessenger }

export const messengerRoutes: RouteRecordRaw[] = [
  { path: '/messenger', name: 'messenger', ...address },
  { path: '/messenger/open', name: 'messenger-open', ...address },
]
