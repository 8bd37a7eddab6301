import { build } from '@/core/build'
import { reportFault } from '@/core/failure'
import { linksInterceptor } from '@/core/links/interceptor'
import type { InApiHandler } from '@/core/modules/module'
import { appModules } from '@/core/modules/registry'
import { closeWindows } from '@/core/windows/close'
import { opensItem, opensLink } from './actions'

const coreHandlers: InApiHandler[] = [
  { event: 'push/manual', action: opensLink('/') },
  {
    event: 'user/mention',
    example: { entity: { type: 'news/news', id: 5 }, commentId: 12 },
    action: opensItem,
  },
]

/** The handlers for taps by event. A module may replace one of the core. */
export function getInApiActions(): ReadonlyMap<string, InApiHandler> {
  const handlers = [...coreHandlers, ...appModules().flatMap(({ inapi = [] }) => inapi)]
  return new Map(handlers.map((handler) => [handler.event, handler]))
}

/** Parses the JSON in a push. Null counts as missing. */
function readData(text: unknown): Record<string, unknown> {
  return { ...JSON.parse(String(text || '{}'), (_, value) => value ?? undefined) }
}

/** Handles a tap: opens the link in the push, or calls the handler of its event. */
export function openPush({ url, event, data }: Record<string, unknown>): void {
  if (url) {
    linksInterceptor(String(url), { isNews: true })
    return
  }
  const handler = getInApiActions().get(String(event))
  if (!handler) return
  closeWindows()
  try {
    Promise.resolve(handler.action(readData(data), handler.event)).catch(reportFault)
  } catch {
    linksInterceptor(`${build.urlScheme}:///`)
  }
}
