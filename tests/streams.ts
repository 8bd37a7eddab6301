import type { Page } from '@playwright/test'
import type { Portal } from '../portal'

interface LivePage extends Window {
  tellStreams(topic: string, event: unknown): void
}

/**
 * Live events in a journey. What answers requests inside the test can't stream, so the page gets an
 * `EventSource` of its own: whatever the test's portal tells (`publish` in portal/streams.ts) reaches it
 * as from a real stream.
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
      // Nobody listens between two pages.
      .catch(() => {}),
  )
}
