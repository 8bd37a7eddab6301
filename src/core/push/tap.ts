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

/** Who acts on a tap, by event; of two handlers the later one holds. */
export function getInApiActions(): ReadonlyMap<string, InApiHandler> {
  const handlers = [...coreHandlers, ...appModules().flatMap(({ inapi = [] }) => inapi)]
  return new Map(handlers.map((handler) => [handler.event, handler]))
}

/** The values come as JSON; null is as good as nothing. */
function readData(text: unknown): Record<string, unknown> {
  return { ...JSON.parse(String(text || '{}'), (_, value) => value ?? undefined) }
}

/** A tapped notification leads to its link or else to what the event's module makes of it. */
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
