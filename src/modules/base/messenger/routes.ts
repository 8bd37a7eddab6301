import type { NavigationGuard, RouteRecordRaw } from 'vue-router'

/** The address has no page of its own: it opens the messenger over the home page. */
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

const windowRoute = { component: { render: () => null }, beforeEnter: openMessenger }

export const messengerRoutes: RouteRecordRaw[] = [
  { path: '/messenger', name: 'messenger', ...windowRoute },
  { path: '/messenger/open', name: 'messenger-open', ...windowRoute },
]
