import { onScopeDispose, watch } from 'vue'
import { latest } from '@/core/latest'
import { backoff } from '@/core/offline/backoff'
import { useNetworkStore } from '@/core/offline/network'
import { normalizeAnswer } from '@/core/portal/answer'
import { requestStreamUrl } from './api'

interface StreamEvent {
  name?: string
  data?: Record<string, unknown>
}

interface StreamListeners {
  event: (name: string, data: Record<string, unknown>) => void
  /** Events before this moment were missed: load what may have changed. */
  opened?: () => void
}

/**
 * Receives the portal's server-sent events about a topic while the component exists. A new topic closes
 * the old stream. If the browser gives up a connection, a new one is opened.
 */
export function useEventStream(topic: () => string | undefined, listeners: StreamListeners): void {
  const network = useNetworkStore()
  let stream: EventSource | undefined
  const retry = backoff({ first: 3000, longest: 60_000 })
  const attempts = latest()

  function close() {
    attempts.drop()
    retry.stop()
    stream?.close()
    stream = undefined
  }

  async function open(newTopic: string) {
    close()
    const isCurrent = attempts.start()
    const reopen = () => {
      if (!isCurrent()) return
      close()
      retry.again(() => open(newTopic))
    }
    try {
      const url = await requestStreamUrl(newTopic)
      if (!isCurrent()) return
      if (!url) return reopen()
      stream = listen(new EventSource(url), reopen)
    } catch {
      reopen()
    }
  }

  function listen(source: EventSource, reopen: () => void): EventSource {
    source.addEventListener('open', () => {
      retry.reset()
      listeners.opened?.()
    })
    source.addEventListener('message', ({ data }) => {
      const event = parse(data)
      if (event?.name) listeners.event(event.name, event.data ?? {})
    })
    source.addEventListener('error', () => {
      // In any other state the browser reconnects by itself.
      if (source.readyState === EventSource.CLOSED) reopen()
    })
    return source
  }

  watch(
    () => (network.isOffline ? undefined : topic()),
    (newTopic) => (newTopic ? void open(newTopic) : close()),
    { immediate: true },
  )
  onScopeDispose(close)
}

function parse(text: string): StreamEvent | undefined {
  try {
    return normalizeAnswer(JSON.parse(text) as StreamEvent)
  } catch {
    return undefined
  }
}
