import { serve, type HttpBindings } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import type { Portal } from '.'

/** Answers over HTTP, for browsers on this machine. */
export function servePortal(
  portal: Pick<Portal, 'fetch'>,
  port: number,
): Promise<{ close(): Promise<void> }> {
  return new Promise((resolve, reject) => {
    const fetch = (request: Request, { outgoing }: HttpBindings) =>
      portal.fetch(request).catch(() => {
        // A disconnected call: the connection closes without an answer.
        outgoing.destroy()
        return RESPONSE_ALREADY_SENT
      })
    const server = serve({ fetch: fetch as never, port, hostname: 'localhost' }, () => {
      const close = () => new Promise<void>((done) => server.close(() => done()))
      resolve({ close })
    })
    server.once('error', reject)
  })
}
