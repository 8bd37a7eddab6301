import type { SubscribeCategory } from '@/core/session/user-record'

/** This entry of the portal's list stands for every other one. */
export const all = 'all'

export const withoutAll = (categories: readonly SubscribeCategory[]) =>
  categories.map(({ name }) => name).filter((name) => name !== all)

/** The kinds of posts that are followed, by their names. */
export function followedOf(categories: readonly SubscribeCategory[]): string[] {
  const isAll = categories.some(({ name, subscribed }) => name === all && subscribed)
  const followed = categories.filter(({ subscribed }) => isAll || subscribed)
  return withoutAll(followed)
}

/** What is chosen after a tap on a kind; "all" chooses every one, or none when all were. */
export function afterTap(
  tapped: string,
  chosen: readonly string[],
  categories: readonly SubscribeCategory[],
): string[] {
  const each = withoutAll(categories)
  if (tapped === all) return chosen.length === each.length ? [] : each
  return chosen.includes(tapped) ? chosen.filter((name) => name !== tapped) : [...chosen, tapped]
}

/** As the portal wants to hear it: whoever follows everything follows what is still to come, too. */
export function toSend(
  chosen: readonly string[],
  categories: readonly SubscribeCategory[],
): string[] {
  return chosen.length > 0 && chosen.length === withoutAll(categories).length ? [all] : [...chosen]
}
