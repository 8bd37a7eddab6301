const tileNames = ['hotkey', 'dayquestion', 'poll', 'rating']

/**
 * Splits the portal's list into widgets and small tiles. The tiles are in one row, at the place of "hotkey", or
 * without it at the top, after leading banners.
 */
export function splitWidgets(names: readonly string[]): { widgets: string[]; tiles: string[] } {
  const blocks = names
    .map((name) => (name === 'hotkey' ? 'miniwidgets' : name))
    .filter((name) => !tileNames.includes(name))
  const widgets = blocks.filter((name, i) => blocks.lastIndexOf(name) === i)
  if (!widgets.includes('miniwidgets')) {
    widgets.splice(widgets[0] === 'banners' ? 1 : 0, 0, 'miniwidgets')
  }
  const tiles = names.filter((name, i) => tileNames.includes(name) && names.lastIndexOf(name) === i)
  return { widgets, tiles }
}

/**
 * Orders posts of communities. If exactly three are from the user's own communities, only these are shown. If
 * there are three in all, those from own communities come first. Otherwise the portal's order stays.
 */
export function orderCommunityPosts<Post extends { community?: { id: unknown } }>(
  posts: readonly Post[],
  own: ReadonlySet<string>,
): readonly Post[] {
  const isOwn = (post: Post) => own.has(String(post.community?.id))
  const mine = posts.filter(isOwn)
  const ordered = mine.length === 3 ? mine : [...mine, ...posts.filter((post) => !isOwn(post))]
  return ordered.length === 3 ? ordered : posts
}
