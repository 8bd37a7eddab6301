import { useNetworkStore } from '@/core/offline/network'
import { replayStoredRequests } from '@/core/offline/replay'
import { noteSending } from '@/core/offline/send-once'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { currentOwner } from '@/core/session/owner'
import { localTable } from '@/core/store/local-table'

/** Older versions of the app kept messages and comments beside the queue, in tables of their own. */
export function takeOverUnsent(): void {
  const network = useNetworkStore()
  const mine = `${currentOwner()} `
  for (const name of ['messages', 'comments']) {
    const table = localTable<Record<string, string>>(`unsent.${name}`)
    for (const [key, record] of table.all()) {
      const { text, files, chatId, thread = '', isTried, after, isRefused } = record
      if (!key.startsWith(mine)) continue
      const localId = key.slice(mine.length)
      const [, model, id] = /^(.+)\/(.+)$/.exec(thread) ?? []
      // One that had to wait for the network stood in the queue, too.
      const queued = network.storedRequests.find(({ query }) => Object(query).localId === localId)
      if (queued) network.removeRequest(queued.id)
      table.remove(key)
      // It may have arrived: that is looked up where its place in the list is known.
      const isFindable = isTried && after !== undefined
      if (isFindable) noteSending(localId, { text, files }, after === null ? [] : [after])
      network.pushRequest({
        action: thread ? 'comments/sendComment' : 'messenger/sendMessage',
        query: { localId, text, files, ...(thread ? { item: { model, id } } : { chatId }) },
        time: Number.parseInt(localId),
        id: localId,
        user: String(useAuthStore().userId),
        portal: usePlatformStore().baseUrl,
        lane: thread ? `comments/${thread}` : `chat/${chatId}`,
        isRefused: Boolean(isRefused || (isTried && !isFindable)),
      })
    }
  }
  void replayStoredRequests()
}
