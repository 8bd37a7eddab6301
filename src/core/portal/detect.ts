import { build } from '@/core/build'
import { usePlatformStore } from './platform'

/** A web build may serve several portals: chooses one by the page's host. */
export function detectPortalByHost(host: string): void {
  const portal = build.customerPortals.find(({ domains }) => domains.includes(host))
  if (!portal) return
  usePlatformStore().setHardcoredPortalName(portal.api)
  document.title = portal.title
}
