import type { LocationQueryRaw } from 'vue-router'
import type { Id } from '@/core/store/entities'
import { appModules } from './registry'

type Values = Record<string, unknown>

/** Fills in "/lesson/:id"; undefined if a value is missing. */
export function fillAddress(address: string, values: Values): string | undefined {
  const names = [...address.matchAll(/:(\w+)/g)].map(([, name]) => name!)
  if (names.some((name) => !values[name] && values[name] !== 0)) return undefined
  return address.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(String(values[name])))
}

/** The portal uses both "lesson" and "lesson/lesson" for one type; this gives the short one. */
export function itemKind(type: string | null | undefined): string {
  const [group = '', kind] = (type ?? '').split('/')
  return kind === undefined || kind === group ? group : type!
}

/**
 * The app's page for an item by the portal's type and id, from the modules' `itemPages`; undefined for types
 * without a page. For addresses with several values: `itemPage('community/communityContent', { id: 3,
 * recordId: 8 })`.
 */
export function itemPage(
  type: string,
  id: Id | Values,
  query: LocationQueryRaw = {},
): { path: string; query: LocationQueryRaw } | undefined {
  const kind = itemKind(type)
  const owner = appModules().find(({ itemPages = {} }) => Object.hasOwn(itemPages, kind))
  const values: Values = { ...(typeof id === 'object' ? id : { id }) }
  const path = owner && fillAddress(owner.itemPages![kind]!, values)
  return path ? { path, query } : undefined
}
