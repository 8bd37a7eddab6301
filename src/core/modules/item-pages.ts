import type { LocationQueryRaw } from 'vue-router'
import type { Id } from '@/core/store/entities'
import { appModules } from './registry'

type Values = Record<string, unknown>

/** "/lesson/:id" with values in the places of their names; nothing when one is missing. */
export function fillAddress(address: string, values: Values): string | undefined {
  const names = [...address.matchAll(/:(\w+)/g)].map(([, name]) => name!)
  if (names.some((name) => !values[name] && values[name] !== 0)) return undefined
  return address.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(String(values[name])))
}

/** The portal writes "lesson" and "lesson/lesson" for the same, but "lib/library_file" in full. */
export function itemKind(type: string | null | undefined): string {
  const [group = '', kind] = (type ?? '').split('/')
  return kind === undefined || kind === group ? group : type!
}

/**
 * The app's page of an item that the portal names by type and id, from the modules' `itemPages`;
 * nothing for types without a page here. Pages that take more than an id get a record:
 * `itemPage('community/communityContent', { id: 3, recordId: 8 })`.
 */
export function itemPage(
  type: string,
  id: Id | Values,
  query: LocationQueryRaw = {},
): { path: string; query: LocationQueryRaw } | undefined {
  const kind = itemKind(type)
  const owner = appModules().find(({ itemPages = {} }) => Object.hasOwn(itemPages, kind))
  // The portal may name an item without an id; nothing to fill in leaves no address.
  const values: Values = { ...(typeof id === 'object' ? id : { id }) }
  const path = owner && fillAddress(owner.itemPages![kind]!, values)
  return path ? { path, query } : undefined
}
