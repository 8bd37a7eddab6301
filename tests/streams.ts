import type { Page } from '@playwright/test'
import type { Portal } from '../portal'

interface LivePage extends Window {
  tellStreams(topic: string, event: unknown): void
}

/**
 * Live events. Requests answered by the test can't stream, so the page gets an `EventSource` that receives what
 * the mock portal sends by `publish` (portal/streams.ts).
 */
export async function installStreams(page: Page, portal: Portal) {
  await page.addInitScript(() => {
    const open = new Set<Stream>()
    class Stream extends EventTarget {
      static readonly CONNECTING = 0
      static readonly OPEN = 1
      static readonly CLOSED = 2
      readyState: number = Stream.CONNECTING
      readonly topic: string | null
      constructor(url: string) {
        super()
        this.topic = new URL(url).searchParams.get('topic')
        setTimeout(() => {
          if (this.readyState === Stream.CLOSED) return
          this.readyState = Stream.OPEN
          open.add(this)
          this.dispatchEvent(new Event('open'))
        })
      }
      close() {
        this.readyState = Stream.CLOSED
        open.delete(this)
      }
    }
    Object.assign(window, {
      EventSource: Stream,
      tellStreams(topic: string, event: unknown) {
        for (const stream of open) {
          if (stream.topic !== topic) continue
          stream.dispatchEvent(new MessageEvent('message', { data: JSON.stringify(event) }))
        }
      },
    })
  })
  portal.world.messenger.streams.listeners.add((topic, event) =>
    page
      .evaluate(([topic, event]) => (window as unknown as LivePage).tellStreams(topic, event), [
        topic,
        event,
      ] as const)
      // Fails while the page navigates.
      .catch(() => {}),
  )
}
