import { onScopeDispose, watch } from 'vue'
import { backoff } from '@/core/offline/backoff'
import { useNetworkStore } from '@/core/offline/network'
import { normalizeAnswer } from '@/core/portal/answer'
import { requestStreamUrl } from './api'

interface StreamEvent {
  name?: string
  data?: Record<string, unknown>
}

interface StreamListeners {
  /** What the portal tells, by its name. */
  event: (name: string, data: Record<string, unknown>) => void
  /** From now on nothing is missed; what came before has to be asked for. */
  opened?: () => void
}

/**
 * Listens to what the portal tells about a topic (server-sent events) while the component exists.
 * Another topic closes the former stream; a line that can't be mended by itself is asked for anew.
 */
export function useEventStream(topic: () => string | undefined, listeners: StreamListeners): void {
  const network = useNetworkStore()
  let stream: EventSource | undefined
  const retry = backoff({ first: 3000, longest: 60_000 })
  /** Counts the topics: an address that comes after its topic was left opens nothing. */
  let current = 0

  function close() {
    current += 1
    retry.stop()
    stream?.close()
    stream = undefined
  }

  async function open(wanted: string) {
    close()
    const mine = current
    const again = () => {
      if (mine !== current) return
      close()
      retry.again(() => open(wanted))
    }
    try {
      const url = await requestStreamUrl(wanted)
      if (mine !== current) return
      if (!url) return again()
      stream = listen(new EventSource(url), again)
    } catch {
      again()
    }
  }

  function listen(source: EventSource, again: () => void): EventSource {
    source.addEventListener('open', () => {
      retry.reset()
      listeners.opened?.()
    })
    source.addEventListener('message', ({ data }) => {
      const event = parse(data)
      if (event?.name) listeners.event(event.name, event.data ?? {})
    })
    source.addEventListener('error', () => {
      // A line that merely broke comes back by itself.
      if (source.readyState === EventSource.CLOSED) again()
    })
    return source
  }

  watch(
    () => (network.isOffline ? undefined : topic()),
    (wanted) => (wanted ? void open(wanted) : close()),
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
