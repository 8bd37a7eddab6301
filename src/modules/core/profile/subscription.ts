import type { SubscribeCategory } from '@/core/session/user-record'

/** The entry for all kinds in the portal's list. */
export const all = 'all'

export const withoutAll = (categories: readonly SubscribeCategory[]) =>
  categories.map(({ name }) => name).filter((name) => name !== all)

/** Names of the kinds that are followed. */
export function followedOf(categories: readonly SubscribeCategory[]): string[] {
  const isAll = categories.some(({ name, subscribed }) => name === all && subscribed)
  const followed = categories.filter(({ subscribed }) => isAll || subscribed)
  return withoutAll(followed)
}

/** The choice after a tap on a kind. "All" selects or clears every kind. */
export function afterTap(
  tapped: string,
  chosen: readonly string[],
  categories: readonly SubscribeCategory[],
): string[] {
  const names = withoutAll(categories)
  if (tapped === all) return chosen.length === names.length ? [] : names
  return chosen.includes(tapped) ? chosen.filter((name) => name !== tapped) : [...chosen, tapped]
}

/** The choice for the portal. "All" also includes future kinds. */
export function toSend(
  chosen: readonly string[],
  categories: readonly SubscribeCategory[],
): string[] {
  return chosen.length > 0 && chosen.length === withoutAll(categories).length ? [all] : [...chosen]
}
