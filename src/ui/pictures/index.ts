import { shallowRef } from 'vue'

/** Pictures that come in one chunk and share one box. */
function group<Name extends string>(
  width: number,
  height: number,
  names: readonly Name[],
  load: () => Promise<Record<Name, string>>,
) {
  return { width, height, names, load, drawings: shallowRef<Partial<Record<string, string>>>() }
}

/** What any page may have to say: it failed, it is done, there is nothing. */
const states = group(
  240,
  200,
  [
    'document',
    'done-screen',
    'empty-article',
    'empty-default',
    'empty-search',
    'fail-screen',
    'not-found',
    'offline-screen',
    'search-not-found',
    'search-start',
    'success-screen',
  ],
  async () => (await import('./drawings/states')).states,
)

const groups = [
  states,
  group(
    240,
    200,
    [
      'empty-about',
      'empty-birthdays',
      'empty-blogs',
      'empty-catalog',
      'empty-chats',
      'empty-comments',
      'empty-events',
      'empty-favorites',
      'empty-library',
      'empty-poll',
      'empty-posts',
      'empty-pulse',
      'empty-question',
      'empty-quests',
      'empty-rating',
      'empty-stars',
      'empty-stars-search',
      'sandglass',
    ],
    async () => (await import('./drawings/empty')).empty,
  ),
  group(
    240,
    200,
    ['birthday-greeting', 'birthday-screen', 'congrats-screen'],
    async () => (await import('./drawings/feast')).feast,
  ),
  group(
    320,
    240,
    ['module-blogs', 'module-brainbattle', 'module-catalog', 'module-pulse'],
    async () => (await import('./drawings/modules')).modules,
  ),
  group(
    390,
    260,
    ['module-ground-1', 'module-ground-2', 'module-ground-3', 'module-ground-4'],
    async () => (await import('./drawings/grounds')).grounds,
  ),
  group(
    48,
    48,
    ['avatar-bot', 'avatar-company', 'avatar-default', 'avatar-deleted'],
    async () => (await import('./drawings/people')).people,
  ),
  group(
    24,
    24,
    ['close-white', 'connect_icon', 'oauth', 'sign-on'],
    async () => (await import('./drawings/marks')).marks,
  ),
]

export type PictureName = (typeof groups)[number]['names'][number]

export const pictureNames: readonly PictureName[] = groups.flatMap(({ names }) => names)

const loading = new Set<object>()

function load(group: (typeof groups)[number]) {
  if (loading.has(group)) return
  loading.add(group)
  group.load().then(
    (drawings) => {
      group.drawings.value = drawings
    },
    // Without a connection the box stays empty; the next picture that is asked for tries again.
    () => loading.delete(group),
  )
}

// Once the connection is gone it is too late to fetch the picture that says so.
globalThis.addEventListener?.('load', () => load(states))

/** A picture's size, at once, and what it shows, as soon as that has come. */
export function findPicture(name: string) {
  const found = groups.find(({ names }) => (names as readonly string[]).includes(name))
  if (!found) return undefined
  if (!found.drawings.value) load(found)
  return { width: found.width, height: found.height, data: found.drawings.value?.[name] }
}
