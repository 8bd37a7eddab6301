const tileNames = ['hotkey', 'dayquestion', 'poll', 'rating']

/**
 * The portal's one list holds blocks and small tiles. The tiles stand together in a row, where the
 * list has "hotkey"; without it the row comes first, behind leading banners.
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
 * Posts of communities: three of the person's own take the widget for themselves; among three in
 * all, theirs come first; else the portal's order holds.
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
